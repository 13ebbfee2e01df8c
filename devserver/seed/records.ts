/*
 * Fills the record lists of a seeded company: fixed lists first, then staff, partners, goods and
 * cards. All parts write through one `add` function into one `records` object, and later parts
 * read what earlier ones put there, such as the client kinds that partners and prices refer to. So
 * the order of calls in createRecords matters. One random generator, seeded with `firstId`, is
 * handed along as well, so a draw that is added or removed changes the picks after it.
 */
import {
  CLIENT_TYPE_CUSTOMER,
  CLIENT_TYPE_EXPRESS,
  CLIENT_TYPE_JOIN,
  CLIENT_TYPE_PROVIDER,
  CLIENT_TYPE_SHOP,
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BILL_TAG,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROVIDER,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
} from '@/core/constants'
import type { Basic } from '@/server/contract'
import { money } from '../ledger'
import type { Records } from '../world'
import { addFurtherAccounts, addStandardAccounts } from './accounts'
import { createAddRecord, type AddRecord } from './add'
import { addCards } from './cards'
import { goodsTable, type Goods } from './goodsTable'
import { createRandom, type Random } from './random'
import { addWare } from './wares'

/**
 * Other code goes by position here: the first store becomes the main one and the second the shop
 * in the trade seed, and the price rows take the second and third client kind as silver and gold.
 */
const simpleLists: [basictype: number, names: string[]][] = [
  [KVS_BASICTYPE_BRAND, ['山泉', '老街坊', '康乐', '晨光里', '绿野', '金穗', '家家净', '好味道']],
  [KVS_BASICTYPE_BILL_TAG, ['加急', '已对账', '待开票']],
  [KVS_BASICTYPE_CLIENT_KIND, ['普通客户', '银牌客户', '金牌客户']],
  [KVS_BASICTYPE_CLIENT_SERVICE, ['城东片区', '城西片区', '开发区']],
  [KVS_BASICTYPE_AREA, ['鼓楼区', '台江区', '仓山区', '晋安区', '马尾区', '闽侯县']],
  [KVS_BASICTYPE_BRANCH, ['销售部', '采购部', '仓储部', '财务部']],
  [KVS_BASICTYPE_STOCK, ['主仓库', '门店仓', '城西分仓', '退货仓']],
]

/**
 * The SKU seed looks up 颜色 and 尺码 with the values 红, 蓝, 大 and 小 by name, and fails if one of them
 * is gone.
 */
const properties: [name: string, values: string[]][] = [
  ['颜色', ['红', '蓝', '白', '黑']],
  ['尺码', ['大', '中', '小']],
  ['口味', ['原味', '麻辣', '海苔']],
]

const surnames = [...'陈林黄张李王吴刘郑杨许何郭罗叶']
const nameParts = [
  '福来',
  '惠民',
  '兴旺',
  '万家',
  '永辉',
  '好邻居',
  '千禧',
  '华联',
  '新世纪',
  '金源',
]
/**
 * Customers come first, because goods with customer prices take the first three clients.
 */
const partnerKinds: [clienttype: number, count: number, ends: string[]][] = [
  [CLIENT_TYPE_CUSTOMER, 120, ['便利店', '超市', '小吃店', '烟酒行', '食堂', '母婴用品生活馆']],
  [CLIENT_TYPE_PROVIDER, 50, ['食品厂', '饮料批发部', '商贸有限公司', '日化经营部']],
  [CLIENT_TYPE_EXPRESS, 8, ['物流', '快运']],
  [CLIENT_TYPE_SHOP, 12, ['直营店']],
  [CLIENT_TYPE_JOIN, 10, ['加盟店']],
]

/** The records of a new company. Each company needs another `firstId`, so that no two records have the same id. */
export function firstRecords(firstId: number): { records: Records; add: AddRecord } {
  const records: Records = {}
  const add = createAddRecord(records, firstId)
  addStandardAccounts(add)
  return { records, add }
}

/** Which goods a company has: every n-th ware of `goodsTable` (`every`), with one type of special prices. */
export interface GoodsRange {
  /**
   * With 3, the variants counted 0, 3, 6 and so on are kept; with 1, all of them.
   */
  every: number
  pricetype: number
}

/** The records of a company that has been trading for a while. */
export function createRecords(firstId: number, range: GoodsRange): Records {
  const random = createRandom(firstId)
  const { records, add } = firstRecords(firstId)
  for (const [basictype, names] of simpleLists) for (const name of names) add(basictype, name)
  addFurtherAccounts(add)
  for (const [name, values] of properties) {
    const property = add(KVS_BASICTYPE_PROP, name)
    // The ids are the property's id with two more digits, so property 512 has 51200, 51201 and so
    // on. The last digit is the value's place, which SKU codes rely on, so a property used for
    // SKUs can have ten values at most.
    property.props = values.map((value, place) => ({ id: property.id * 100 + place, name: value }))
  }
  for (const [name, stringvalue1] of [
    ['新品', '#ff821a'],
    ['热卖', '#ee3b3b'],
    ['促销', '#9b5de5'],
  ])
    add(KVS_BASICTYPE_WARE_TAG, name, { stringvalue1 })
  records[KVS_BASICTYPE_STOCK][0].ismain = 1
  for (const [place, store] of records[KVS_BASICTYPE_STOCK].entries())
    for (const shelf of ['01', '02', '03']) {
      const name = `${'ABCDEF'[place]}区${shelf}`
      add(KVS_BASICTYPE_POSITION, name, { stock_id: store.id, stock_name: store.name })
    }
  for (const surname of surnames.slice(0, 12)) {
    const branch = random.pick(records[KVS_BASICTYPE_BRANCH])
    const name = surname + random.pick(['建国', '晓燕', '志强', '丽华', '文斌'])
    add(KVS_BASICTYPE_PERSON, name, { branch_id: branch.id, branch_name: branch.name })
  }
  // Partners go before goods, since some wares get prices for single clients.
  addPartners(records, random, add)
  addGoods(records, random, add, range)
  addCards(records, add)
  return records
}

function addPartners(records: Records, random: Random, add: AddRecord) {
  for (const [subtype, names] of [
    [KVS_BASICTYPE_CUSTOMER, ['零售门店', '餐饮客户', '单位团购']],
    [KVS_BASICTYPE_PROVIDER, ['厂家直供', '本地批发']],
  ] as const)
    for (const name of names) addClass(add, subtype, name)

  for (const [clienttype, count, ends] of partnerKinds)
    for (let number = 0; number < count; number++) {
      const kind = random.pick(records[KVS_BASICTYPE_CLIENT_KIND])
      const area = random.pick(records[KVS_BASICTYPE_AREA])
      // The first part repeats after ten partners and the rest is drawn, so two partners can share
      // a name.
      const name =
        nameParts[number % nameParts.length] + random.pick(surnames) + '记' + random.pick(ends)
      const contact = {
        linkman: random.pick(surnames) + '经理',
        tel: `139${random.integer(10000000, 99999999)}`,
      }
      // Partners 0, 3, 6 and so on get a second contact with the same phone number and the next
      // address: partner 3 has house numbers 4 and 5.
      add(KVS_BASICTYPE_CLIENT, name, {
        clienttype,
        ...contact,
        linker: [contact, ...(number % 3 ? [] : [{ ...contact, linkman: '仓库收货' }])].map(
          (person, place) => ({ ...person, ...exampleAddress(number + place) }),
        ),
        client_kind_id: kind.id,
        client_kind_name: kind.name,
        area_id: area.id,
        area_name: area.name,
        paymode: number % 3,
      })
    }
}

/**
 * The order follows the area codes counted up from 350102, so 台江区 gets 350103.
 */
const counties = ['鼓楼区', '台江区', '仓山区']

/** An address in the company's town. */
const exampleAddress = (place: number) => ({
  company: '',
  areacode: String(350102 + (place % counties.length)),
  province: '福建省',
  city: '福州市',
  county: counties[place % counties.length],
  address: `五一路 ${place + 1} 号`,
})

/** Adds a class below another one or at the top level. Its path lists the ids from the top class down. */
function addClass(add: AddRecord, subtype: number, name: string, above?: Basic) {
  const record = add(KVS_BASICTYPE_ASSIGN, name, { subtype, parent_id: above?.id ?? 0 })
  // Set after adding, because the path ends with the record's own id: class 12 below class 7 has
  // `7,12`. The class above must have its path by then, so classes are created from the top down.
  record.path = above ? `${above.path},${record.id}` : String(record.id)
  return record
}

/** Adds every n-th ware of `goodsTable` (`every`) and all classes. */
function addGoods(
  records: Records,
  random: Random,
  add: AddRecord,
  { every, pricetype }: GoodsRange,
) {
  const brands = records[KVS_BASICTYPE_BRAND]
  // Runs on through all goods and brands, so the spacing does not start again with each ware.
  let count = 0
  const addVariants = (assign: Basic, [ware, unitname, price, ...variants]: Goods) => {
    // The two draws are independent, so both can give the same brand. They are made even if none
    // of the variants is kept.
    for (const brand of [random.pick(brands), random.pick(brands)])
      for (const [step, variant] of variants.entries()) {
        if (count++ % every) continue
        const name = `${brand.name}${ware} ${variant}`
        // Later variants cost a multiple: at a price of 3 they cost 3, 6 and 9.
        const retailprice = money(price * (1 + step))
        addWare(records, random, add, { assign, brand, name, unitname, retailprice, pricetype })
      }
  }
  for (const [top, middles] of Object.entries(goodsTable)) {
    const topClass = addClass(add, KVS_BASICTYPE_WARE, top)
    for (const [middle, lowest] of Object.entries(middles)) {
      const middleClass = addClass(add, KVS_BASICTYPE_WARE, middle, topClass)
      for (const [name, goods] of Object.entries(lowest)) {
        const assign = addClass(add, KVS_BASICTYPE_WARE, name, middleClass)
        for (const entry of goods) addVariants(assign, entry)
      }
    }
  }
  // The parent of this class was deleted. Lists have to cope with that.
  add(KVS_BASICTYPE_ASSIGN, '旧分类', { subtype: KVS_BASICTYPE_WARE, parent_id: 1, path: '1,2' })
}
