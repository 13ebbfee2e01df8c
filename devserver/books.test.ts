// @vitest-environment node
import { beforeAll, expect, test } from 'vitest'
import type { Ware } from '@/trade'
import { findPromotionChanges } from '@/bill/rows/promote'
import { createGoodsRow } from '@/bill/rows/row'
import * as c from '@/core/constants'
import type { Promotion } from '@/core/session'
import type { Basic, BillPacket } from '@/server/contract'
import { handle } from './handle'
import {
  accountBalances,
  allPostings,
  draw,
  sumMovesBy,
  movesAt,
  partnerBalances,
  quantityAt,
  startOfToday,
  stockTotals,
  turnoverSince,
  type Bill,
  type SketchLine,
  type BillSketch,
} from './ledger'
import { staff } from './seed/staff'
import type { Company, World } from './world'
import { createWorld } from './worlds'

/**
 * Set once and shared by the tests below, so bills, wares and stores that one test saves are still
 * there in the next. Tests therefore use a ware of their own, compare figures before and after, or
 * create another world.
 */
let world: World
let company: Company
let tokens: Record<keyof typeof staff, string>

/**
 * Returns the whole answer with `result`, `error_code` and `msg`. A refusal is an ordinary answer
 * here and does not throw, so a test has to look at one of these fields to notice it.
 */
const send = (method: string, data: unknown, who: keyof typeof staff = 'li') =>
  JSON.parse(handle(world, { method, data, token: tokens[who] }).body)
/**
 * Asks for the data of a single page component. It reads straight through `result`, so use `send`
 * where a refusal is expected.
 */
const source = (servermethod: string, param: object, who?: keyof typeof staff) =>
  send('getPageData', { components: { c1: { servermethod, ...param } } }, who).result.components.c1
    .data

beforeAll(() => {
  world = createWorld()
  company = world.companies[0]
  // Calls `handle` directly because `send` needs the tokens that are only being collected here.
  const login = (name: string) => {
    const body = { method: 'login', name: `${name}@7`, password: '123456', app_id: 23 }
    return JSON.parse(handle(world, body).body).result.token as string
  }
  tokens = {
    wang: login('13800138000'),
    li: login('13900139000'),
    chen: login('13700137000'),
    zhou: login('13600136000'),
  }
})

/**
 * Picks a record by its place in the list. The tests rely on the order of the demo data: store 0
 * is their `main` and store 1 their `shop`.
 */
const first = (basictype: number, place = 0) => company.records[basictype][place].id
const account = (accounttype: number) =>
  company.records[c.KVS_BASICTYPE_ACCOUNT].find((entry) => entry.accounttype === accounttype)!.id
const partner = (clienttype: number) =>
  company.records[c.KVS_BASICTYPE_CLIENT].find((entry) => entry.clienttype === clienttype)!.id

/** Creates a ware that is not in any bill yet and costs 7. */
function newWare(more: object = {}): Basic {
  // One carton holds 12 boxes. Unit number 1 selects it, so a sale of 2 cartons takes 24 from the
  // stock.
  const unit = [{ unitno: 1, unitname: '箱', unitrate: 12 }]
  const ware = { basictype: 308, name: '新茶', unitname: '盒', buyprice: 7, unit, ...more }
  const { basicid } = send('saveBasic', ware).result
  // Returns the record in the company's own list, not the object that was sent, so that it has its
  // id and shows later changes.
  return company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === basicid)!
}

/** A bill in the format that the client sends. */
function packet(sketch: Omit<BillSketch, 'createtime' | 'creator'>, more: object = {}): BillPacket {
  // Today's date puts the bill into the period that `figures` sums up with `turnoverSince`.
  const createtime = startOfToday()
  // The last argument supplies ids. A client has none for a new bill, so each one is 0 and the
  // server has to assign them.
  const bill = draw(company, { createtime, creator: staff.li, ...sketch }, () => 0)
  const sideLists = { save: [], cash_coupon: [], prefer_coupon: [] }
  // `more` is spread last and can replace any field, for example `billid` to save an existing bill
  // again, or `number` and `billstate`.
  return { ...bill, billid: 0, card_id: 0, ...sideLists, ...more } as unknown as BillPacket
}
/**
 * With this state, saving also posts the bill. Without it, the bill stays a draft that leaves the
 * books alone.
 */
const over = { billstate: c.BILL_STATE_OVER }
const save = (
  sketch: Omit<BillSketch, 'createtime' | 'creator'>,
  more: object = {},
  who?: 'chen',
) => send('kvsaSaveBill', packet(sketch, more), who)

/** The current stock, debts, cash and turnover that a test case can change. */
function figures(ware: Basic) {
  const [main, shop] = [first(c.KVS_BASICTYPE_STOCK), first(c.KVS_BASICTYPE_STOCK, 1)]
  const balances = partnerBalances(company)
  const customer = balances.get(partner(c.CLIENT_TYPE_CUSTOMER))
  const supplier = balances.get(partner(c.CLIENT_TYPE_PROVIDER))
  const accounts = accountBalances(company)
  // `main` and `shop` count this ware only, while the other figures cover the whole company or a
  // partner with earlier bills. Only the difference between two calls says something about a test
  // case.
  return {
    main: quantityAt(company, { ware_id: ware.id, stock_id: main }),
    shop: quantityAt(company, { ware_id: ware.id, stock_id: shop }),
    stock: send('getParams', ['stockcenter']).result.stockcenter.sumto as number,
    owes: (customer?.receivesumto ?? 0) - (customer?.prereceivesumto ?? 0),
    toppedUp: customer?.balancesumto ?? 0,
    isOwed: (supplier?.payablesumto ?? 0) - (supplier?.prepayablesumto ?? 0),
    cash: accounts.get(account(c.ACCOUNT_TYPE_CASH)) ?? 0,
    sales: source('salecenter', {}).sumto as number,
    bought: turnoverSince(company, 'buy', startOfToday()).sumto,
  }
}

const SALE = c.KVS_BILLTYPE_SALE
/**
 * Returns a function of the ware because the table of cases is built before `beforeAll` has
 * created the world. Stores and partners are given by name there for the same reason, and
 * `sketchOf` looks them up.
 */
const goods = (quantity: number, price: number, more: Partial<SketchLine> = {}) => ({
  goods: (ware: Basic) => [{ ware, quantity, price, ...more }],
})

// Each case lists only the figures that change. The ware has no stock, so its cost is the purchase
// price of 7. The carton sale: 2 × 120 less 10% is 216, which counts as sales; 10% tax makes it
// 237.6, the charge of 5 and the reduction of 2.6 make it 240, and after 200 paid the customer
// owes 40. Its 24 boxes take 168 from the stock value. A purchase return claims 9 per box but
// lowers the stock by the cost of 7.
test.each([
  [
    'a purchase, partly paid',
    c.KVS_BILLTYPE_BUY,
    { ...goods(10, 8), to: 'main', with: 'supplier', paid: 30 },
    { main: 10, stock: 80, isOwed: 50, cash: -30, bought: 80 },
  ],
  [
    'a purchase return above cost',
    c.KVS_BILLTYPE_BUY_BACK,
    { ...goods(2, 9), from: 'main', with: 'supplier' },
    { main: -2, stock: -14, isOwed: -18, bought: -18 },
  ],
  [
    'a sale by the carton with discount, tax, charge and reduction',
    SALE,
    {
      ...goods(2, 120, { unitno: 1, unitrate: 12, discount: 90, taxrate: 10 }),
      from: 'main',
      with: 'customer',
      chargesumto: 5,
      prefersumto: 2.6,
      paid: 200,
    },
    { main: -24, stock: -168, owes: 40, cash: 200, sales: 216 },
  ],
  [
    'a sale return paid back',
    c.KVS_BILLTYPE_SALE_BACK,
    { ...goods(1, 10), to: 'shop', with: 'customer', paid: 10 },
    { shop: 1, stock: 7, cash: -10, sales: -10 },
  ],
  [
    "the till's sale",
    c.KVS_BILLTYPE_RETAIL,
    { ...goods(1, 10), from: 'shop', paid: 10 },
    { shop: -1, stock: -7, cash: 10, sales: 10 },
  ],
  [
    'a transfer',
    c.KVS_BILLTYPE_ALLOT,
    { ...goods(3, 7), from: 'main', to: 'shop' },
    { main: -3, shop: 3 },
  ],
  ['a loss', c.KVS_BILLTYPE_LOSE, { ...goods(1, 0), from: 'main' }, { main: -1, stock: -7 }],
  ['a gain', c.KVS_BILLTYPE_GET, { ...goods(1, 0), to: 'main' }, { main: 1, stock: 7 }],
  [
    'a receipt with a reduction',
    c.KVS_BILLTYPE_GATHER,
    { money: c.ACCOUNT_TYPE_CASH, with: 'customer', prefersumto: 1 },
    { owes: -101, cash: 100 },
  ],
  [
    'a payment',
    c.KVS_BILLTYPE_PAY,
    { money: c.ACCOUNT_TYPE_CASH, with: 'supplier' },
    { isOwed: -100, cash: -100 },
  ],
  [
    'a top-up',
    c.KVS_BILLTYPE_RECHARGE,
    { money: c.ACCOUNT_TYPE_CASH, with: 'customer' },
    { toppedUp: 100, cash: 100 },
  ],
  [
    'an income still to come',
    c.KVS_BILLTYPE_INCOME,
    { money: c.ACCOUNT_TYPE_INCOME, with: 'customer' },
    { owes: 100 },
  ],
  [
    'an expense paid',
    c.KVS_BILLTYPE_EXPENSE,
    { money: c.ACCOUNT_TYPE_EXPEND, paid: 100 },
    { cash: -100 },
  ],
] as [string, number, Deed, Partial<ReturnType<typeof figures>>][])(
  '%s changes the books when it is posted, and changes them back when it is reversed',
  (_, billtype, deed, changes) => {
    // A new ware for each case keeps the cost at 7, as purchases at other prices would move the
    // average.
    const ware = newWare()
    const sketch = sketchOf(billtype, deed, ware)
    const before = figures(ware)
    // Rounds to cents to remove floating point noise and drops what did not change. Comparing with
    // `toEqual` therefore also proves that no figure outside the expected ones has moved. The cast
    // to `'main'` only satisfies the type checker.
    const change = () =>
      Object.fromEntries(
        Object.entries(figures(ware))
          .map(([name, value]) => [name, Math.round((value - before[name as 'main']) * 100) / 100])
          .filter(([, value]) => value),
      )

    // The same packet is saved twice: first as a draft, which must change nothing, then with its
    // new id and the final state. The second call has to return the same id, as it updates the
    // draft instead of adding a bill.
    const draft = packet(sketch)
    const billid = send('kvsaSaveBill', draft).result
    expect(change()).toEqual({})
    expect(send('kvsaSaveBill', { ...draft, billid, ...over })).toMatchObject({ result: billid })
    expect(change()).toEqual(changes)
    // Reversing must lead back to the figures from before the bill, including cash, debts and
    // turnover.
    send('kvsaChangeBillState', { id: billid, billstate: c.BILL_STATE_RED })
    expect(change()).toEqual({})
  },
)

/** What a test case does, with names for stores and partners. */
interface Deed {
  goods?: (ware: Basic) => SketchLine[]
  /**
   * The type of the account for bills that only move money. `sketchOf` puts a fixed sum of 100 on
   * it, which is where the 100s in the expected changes come from.
   */
  money?: number
  from?: 'main' | 'shop'
  to?: 'main' | 'shop'
  with?: 'customer' | 'supplier'
  /**
   * Goes to the cash account, whatever the bill type.
   */
  paid?: number
  chargesumto?: number
  prefersumto?: number
}

function sketchOf(billtype: number, deed: Deed, ware: Basic) {
  // Without a name the result is `undefined`, so the bill has no store on that side.
  const store = (name?: 'main' | 'shop') =>
    name && first(c.KVS_BASICTYPE_STOCK, name === 'main' ? 0 : 1)
  const { paid, money, chargesumto, prefersumto } = deed
  const partners = { customer: c.CLIENT_TYPE_CUSTOMER, supplier: c.CLIENT_TYPE_PROVIDER }
  return {
    billtype,
    client_id: deed.with && partner(partners[deed.with]),
    from: store(deed.from),
    to: store(deed.to),
    goods: deed.goods?.(ware),
    accounts: money ? ([[account(money), 100]] as [number, number][]) : [],
    paid: paid ? ([[account(c.ACCOUNT_TYPE_CASH), paid]] as [number, number][]) : [],
    chargesumto,
    prefersumto,
  }
}

test('the cost of sold goods is their average cost at that time', () => {
  const ware = newWare()
  const buy = (quantity: number, price: number) =>
    save(
      sketchOf(
        c.KVS_BILLTYPE_BUY,
        { ...goods(quantity, price), to: 'main', with: 'supplier' },
        ware,
      ),
      over,
    )
  buy(10, 7)
  buy(30, 9)
  // Taken after the purchases and compared with the turnover after the sale, because today's sales
  // of other tests are in these sums too.
  const before = turnoverSince(company, 'sale', startOfToday())
  const sale = sketchOf(SALE, { ...goods(4, 12), from: 'main', with: 'customer' }, ware)
  const { result } = save(sale, over)
  const after = turnoverSince(company, 'sale', startOfToday())
  expect(after.sumto - before.sumto).toBeCloseTo(48)
  // 10 at 7 and 30 at 9 are worth 340, which is 8.5 for each of the 40. The 4 sold therefore cost
  // 34, while they bring in 4 × 12 = 48.
  expect(after.costsumto - before.costsumto).toBeCloseTo(34)
  // This purchase raises the average to (36 × 8.5 + 400) / 40 = 17.65. The row of the earlier sale
  // must keep its 8.5, or past profits would change with each purchase.
  buy(4, 100)
  expect(
    send('getBillEdit', { billtype: SALE, billid: result }).result.bill.detail[0].costprice,
  ).toBe(8.5)
})

test('the demo data is consistent: no stock is negative, and its value matches the stock account', () => {
  // Uses another world because tests in this file sell wares that were never bought, which makes
  // stock negative in the shared one.
  const fresh = createWorld().companies[0]
  // Sums by store, SKU and batch as well, so that a surplus in one place cannot hide a shortage in
  // another. Positions within a store are not told apart.
  const places = sumMovesBy(movesAt(fresh), 'ware_id', 'prop_value_id', 'batch_id', 'stock_id')
  expect(places.filter(({ quantity }) => quantity < 0)).toEqual([])
  // The account is looked up in the shared company but its balance is read from the new one, so
  // `createWorld` must give the demo accounts the same ids each time.
  const held = accountBalances(fresh).get(account(c.ACCOUNT_TYPE_STOCK_WARE))
  expect(held).toBeCloseTo(stockTotals(fresh).sumto, 1)
  const states = new Set(fresh.bills.map(({ billstate }) => billstate))
  expect([...states].sort()).toEqual([1001, 1002, 1003, 1004, 2, 4, 5, 6])
})

test('all postings of the demo data go to existing accounts', () => {
  for (const shop of createWorld().companies) {
    const accountIds = new Set(shop.records[c.KVS_BASICTYPE_ACCOUNT].map(({ id }) => id))
    const postings = allPostings(shop)
    // Without any postings the next check would pass without having tested anything.
    expect(postings).not.toEqual([])
    expect(postings.filter(({ account_id }) => !accountIds.has(account_id))).toEqual([])
  }
})

test.each([
  ['a customer', c.KVS_BASICTYPE_CUSTOMER],
  ['any partner, as for a saved bill', c.KVS_BASICTYPE_CLIENT],
])('what a customer owes is returned with their record, requested as %s', (_, basictype) => {
  // Takes the first partner with an open debt. The demo data must have one, as the destructuring
  // throws otherwise.
  const [id, { receivesumto }] = [...partnerBalances(company)].find(
    ([, owed]) => owed.receivesumto,
  )!
  const search = { basictype, searchtype: c.SEARCH_BY_ID, searchstr: id }
  expect(send('searchBasic', search).result.basic).toMatchObject({ id, receivesumto })
})

test('a new bill has the store that was made the default last, and none after this store was deleted', () => {
  const storeOfNewBill = () =>
    send('getBillEdit', { billtype: SALE, billid: 0 }).result.bill.stock_out_id as number
  const main = first(c.KVS_BASICTYPE_STOCK)
  // `store` is spread last: with a `basicid` the call changes that store, and without one it
  // creates a new store.
  const makeDefault = (store: object) =>
    send('saveBasic', { basictype: c.KVS_BASICTYPE_STOCK, name: '新仓', ismain: '1', ...store })
      .result

  const { basicid } = makeDefault({})
  expect(storeOfNewBill()).toBe(basicid)
  send('deleteBasic', { basictype: c.KVS_BASICTYPE_STOCK, basicid })
  // The main store does not become the default again by itself when the newer default is deleted.
  expect(storeOfNewBill()).toBeUndefined()
  // Also restores the default for the tests that follow, since they share this world.
  makeDefault({ basicid: main, name: '主仓库' })
  expect(storeOfNewBill()).toBe(main)
})

test('the number of a new bill is not given to anybody else', () => {
  const open = (who: 'li' | 'wang') =>
    send('getBillEdit', { billtype: SALE, billid: 0 }, who).result.bill as Bill
  // Both bills are opened before either is saved, so the numbers can only differ if opening a bill
  // already reserves its number.
  const [mine, other] = [open('li'), open('wang')]
  expect(mine).toMatchObject({ id: 0, billstate: 1, defdiscount: 100, stock_out_id: first(306) })
  expect(mine.number).not.toBe(other.number)

  const sale = sketchOf(SALE, { ...goods(1, 10), from: 'main', with: 'customer' }, newWare())
  // No saved bill has this number yet. It is refused because it was given to `wang`, and `li` is
  // the one who saves.
  expect(save(sale, { number: other.number }).msg).toBe('单据编号已存在，请更换！')
  const id = save(sale, { number: mine.number }).result
  expect(save(sale, { number: mine.number }).msg).toBe('单据编号已存在，请更换！')
  // The number is taken by now, but by this very bill, so saving it again under its own id is
  // allowed.
  expect(save(sale, { number: mine.number, billid: id }).result).toBe(id)
})

// Each case spoils one thing in a sale that is otherwise valid, so the message can be traced to
// that one change.
test.each([
  ['a partner of another company', (bill) => (bill.client_id = 580_100), '单据中有不存在的记录！'],
  [
    'a partner that was deleted',
    (bill) => {
      // Runs within the test, when the world exists. The partner is created and then deleted,
      // which leaves an id that was valid once.
      bill.client_id = send('saveBasic', { basictype: 1002, name: 'P' }).result.basicid
      send('deleteBasic', { basictype: 1002, basicid: bill.client_id })
    },
    '单据中有不存在的记录！',
  ],
  ['no partner for what is owed', (bill) => delete bill.client_id, '请选择往来单位！'],
  ['no store', (bill) => (bill.detail[0].stock_out_id = 0), '请选择仓库！'],
  ['no number', (bill) => (bill.number = ' '), '请输入单据编号！'],
  ['no goods', (bill) => (bill.detail = []), '请输入明细数据！'],
  ['a quantity of 0', (bill) => (bill.detail[0].quantity = 0), '请输入明细数量，商品名称【新茶】'],
  [
    'a unit it does not have',
    (bill) => (bill.detail[0].unitno = 2),
    '商品单位有误，商品名称【新茶】',
  ],
  [
    'a SKU it does not have',
    (bill) => (bill.detail[0].prop_value_id = '1'),
    '请选择商品属性，商品名称【新茶】',
  ],
  ['totals that do not match its rows', (bill) => (bill.billsumto = 1), '单据金额与明细不符！'],
  [
    'a position in another store',
    (bill) => (bill.detail[0].position_out_id = first(307, 3)),
    '货位不属于所选仓库！',
  ],
  ['a state that cannot be saved', (bill) => (bill.billstate = 1004), '单据状态错误！'],
] as [
  string,
  (bill: Record<string, unknown> & { detail: Record<string, unknown>[] }) => void,
  string,
][])('a sale with %s is refused and not saved', (_, spoil, message) => {
  const sale = sketchOf(SALE, { ...goods(1, 10), from: 'main', with: 'customer' }, newWare())
  const bill = packet(sale, over)
  // Counted before the attempt, so the last check shows that a refused bill leaves nothing behind.
  // Spoiling a bill may add a partner, but no bill.
  const count = company.bills.length
  spoil(bill as never)
  expect(send('kvsaSaveBill', bill)).toMatchObject({ error_code: -1, msg: message })
  expect(company.bills.length).toBe(count)
})

test('a posted bill cannot be changed, and reversing it needs an extra right', () => {
  const sale = sketchOf(SALE, { ...goods(1, 10), from: 'main', with: 'customer' }, newWare())
  const bill = packet(sale, { ...over, number: 'A-1' })
  const billid = send('kvsaSaveBill', bill, 'chen').result
  expect(send('kvsaSaveBill', { ...bill, billid }, 'chen').msg).toBe('单据已审核，不能修改！')
  const unpost = { id: billid, billstate: c.BILL_STATE_DRAFT }
  expect(send('kvsaChangeBillState', unpost, 'chen').msg).toBe('您没有使用此功能的权限！')
  // `li`, the default sender, has the right that `chen` lacks. The bill is a draft again after
  // this call, so `chen` can change it in the next step.
  expect(send('kvsaChangeBillState', unpost).error_code).toBe(0)
  // `bill` still contains the final state, so this call posts the bill again together with the new
  // memo.
  expect(send('kvsaSaveBill', { ...bill, billid, memo: '改' }, 'chen').result).toBe(billid)
  expect(send('getBillData', { billid }, 'chen').result).toMatchObject({
    memo: '改',
    billstate: 1002,
  })
})

test('staff need one right to list bills of others and another right to open them', () => {
  const drafts = { billstates: [2], billtype: SALE, pagesize: 100 }
  const creators = (who: keyof typeof staff) => [
    ...new Set(source('billList', drafts, who).list.detail.map((bill: Bill) => bill.creator_id)),
  ]
  // `zhou` sees drafts of four creators in the list, yet is refused below when opening a bill of
  // `li`. This shows that the two rights are independent.
  expect(creators('zhou').length).toBe(4)
  const purchases = { billtype: c.KVS_BILLTYPE_BUY, billstates: [c.BILL_STATE_OVER] }
  // A list without the right to its bill type is empty, whereas opening a bill of that type is
  // refused with a message.
  expect(source('billList', purchases, 'chen').list.detail).toEqual([])
  const foreign = company.bills.find(
    (bill) => bill.creator_id === staff.li.id && bill.billtype === SALE,
  )!
  const open = { billtype: SALE, billid: foreign.id }
  expect(send('getBillEdit', open, 'zhou').msg).toBe('您没有查看他人单据权限！')
  expect(send('getBillEdit', open, 'wang').error_code).toBe(0)
  expect(send('getBillEdit', { billtype: c.KVS_BILLTYPE_BUY, billid: 0 }, 'chen').msg).toBe(
    '您没有使用此功能的权限！',
  )
})

test('every filter of the bill list finds matching bills only', () => {
  const sale = company.bills.find(
    ({ billtype, billstate }) => billtype === SALE && billstate === 1002,
  )!
  const [row] = sale.detail as unknown as { ware_id: number }[]
  const client = company.records[c.KVS_BASICTYPE_CLIENT].find(({ id }) => id === sale.client_id)!
  // The large page keeps paging from hiding a match.
  const ids = (param: object) =>
    source('billList', { pagesize: 1000, ...param }).list.detail.map(
      ({ id }: Bill) => id,
    ) as number[]
  // The values come from one posted sale, so each filter must find it. Equal start and end dates
  // show that both limits are inclusive. The last two filters show that `billtypes` takes
  // precedence over `billtype` unless it is empty, and that `billtype` may be text.
  for (const filter of [
    { client_id: client.id },
    { area_id: client.area_id },
    { person_id: sale.person_id },
    { ware_id: row.ware_id },
    { stock_id: sale.stock_out_id },
    { searchstr: sale.number.toLowerCase() },
    { startdate: sale.createtime, enddate: sale.createtime },
    { billtype: '15004', billtypes: [] },
    { billtype: 15001, billtypes: [SALE] },
  ]) {
    const found = ids(filter)
    expect(found, JSON.stringify(filter)).toContain(sale.id)
    // A filter that is ignored would return every bill and still contain the sale, so the result
    // must also be smaller than the whole list.
    expect(found.length).toBeLessThan(company.bills.length)
  }
  // Filters are combined: the client matches, but the sale has the state 1002 and not 1004.
  expect(ids({ client_id: client.id, billstates: [1004] })).not.toContain(sale.id)
})

test('a batch typed in a purchase can be chosen in a sale and is found again by a return', () => {
  // Batches are kept only for wares with this setting.
  const ware = newWare({ uselifeactive: 1 })
  const place = { ware_id: ware.id, prop_value_id: '', stock_id: 0, position_id: 0 }
  const batch = {
    batch_id: '',
    blocknumber: 'A1',
    productdate: 1_700_000_000,
    expiredate: 1_800_000_000,
  }
  const deed = (quantity: number, more: SketchLine['batch']) => goods(quantity, 8, { batch: more })
  save(
    sketchOf(c.KVS_BILLTYPE_BUY, { ...deed(10, batch), to: 'main', with: 'supplier' }, ware),
    over,
  )
  const [picked] = source('warebatch', place)
  expect(picked).toMatchObject({ blocknumber: 'A1', quantity: 10, price: 8, stock_name: '主仓库' })
  save(sketchOf(SALE, { ...deed(4, picked), from: 'main', with: 'customer' }, ware), over)
  // The return repeats the number and dates as typed in the purchase instead of using `picked`. It
  // must still reach the same batch, which then holds 10 - 4 - 1 = 5.
  save(
    sketchOf(c.KVS_BILLTYPE_BUY_BACK, { ...deed(1, batch), from: 'main', with: 'supplier' }, ware),
    over,
  )
  expect(source('warebatch', place)).toMatchObject([{ batch_id: picked.batch_id, quantity: 5 }])
  const asked = { ...place, unitno: 1, batch_id: picked.batch_id }
  // The 5 boxes left are asked for in cartons of 12: 5 / 12 is rounded to 0.42.
  expect(send('getBillStockQuantity', asked).result).toBe(0.42)
})

test('`checkUser` returns promotions that apply to goods of the company', () => {
  const { promote } = send('checkUser', {}).result as { promote: Promotion[] }
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  // Puts every ware into one bill, so that a promotion can apply whichever goods it is for.
  const rows = wares.map((ware) => ({ ...createGoodsRow(), ware: ware as Ware, quantity: 10 }))
  const { changes, newGifts } = findPromotionChanges(rows, promote, { now: startOfToday() })
  const marks = [...changes.values()].map(({ promote_id }) => promote_id)
  // Each promotion must have changed at least one row. One that names goods the company does not
  // have would be missing from the marks.
  expect(new Set(marks)).toEqual(new Set(promote.map(({ id }) => id)))
  expect(wares.map(({ id }) => id)).toContain(newGifts[0].ware_id)
})

test('the prices of goods depend on the bill type and the partner', () => {
  const wares = company.records[c.KVS_BASICTYPE_WARE]
  const ware = wares.find(({ price }) =>
    (price as { pricetype: number }[]).some(({ pricetype }) => pricetype === 6),
  )!
  const client_id = partner(c.CLIENT_TYPE_CUSTOMER)
  const price = (param: object) =>
    source('warelist', { searchstr: ware.code, ...param }).list.detail[0].clientprice
  const retail = Number(ware.retailprice)
  expect(price({ billtype: SALE, client_id })).toBeCloseTo(retail * 0.8, 1)
  expect(price({ billtype: SALE })).toBe(retail)
  // A purchase uses the purchase price even though the partner is a customer with a price of their
  // own for sales.
  expect(price({ billtype: c.KVS_BILLTYPE_BUY, client_id })).toBe(ware.buyprice)

  const inSkus = wares.find(({ usepropprice }) => usepropprice)!
  const view = source('wareselect', { basicid: inSkus.id, billtype: SALE })
  // The first entry is the stock of the whole ware and the others are its SKUs, which must add up
  // to it.
  const [whole, ...skus] = view.stockquantity as { value: number }[]
  expect(skus.reduce((sum, { value }) => sum + value, 0)).toBe(whole.value)
  expect(
    new Set(view.price.map((row: { clientprice: number }) => row.clientprice)).size,
  ).toBeGreaterThan(3)
})
