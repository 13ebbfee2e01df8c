import { ask } from '@/core/appDriver'
import { hasCamera, S2F, S2I, S2S } from '@/core/comDriver'
import {
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_STOCK,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import { pickName } from '@/kit/pickers'
import type { SpecialPrice } from '../../prices/priceList'
import { choice, mark, name, note, page, record, text } from '../fields'
import type { Editing, Kind } from '../kind'
import { checkWare, completeWare, packWare } from '../wareRecord'

const price = (key: string, caption: string) =>
  text(key, caption, { keyboard: 'decimal', packed: true })
const amount = (key: string, caption: string) => text(key, caption, { keyboard: 'decimal' })

const unitname = page('unitname', '基本单位', {
  value: ({ basic }) => S2S(basic.unitname),
  async open({ basic, plug }) {
    const names = [...new Set([basic.unitname, ...(plug.unit ?? [])])].filter(Boolean)
    const place = await pickName('基本单位', names)
    return place === undefined ? undefined : { unitname: names[place] }
  },
})

const tag = page('tag', '标签', {
  value: ({ basic }) => basic.tag.map(({ name }: { name: string }) => name).join(' '),
  async open({ basic, plug }) {
    const value = basic.tag.map(({ id }: { id: number }) => id)
    const chosen = await ask('simpleSelect', {
      caption: '标签',
      items: plug.tag ?? [],
      value,
      multi: true,
    })
    return chosen && { tag: chosen.value }
  },
})

const clientprice = page('clientprice', '客户价', {
  packed: true,
  value: ({ basic }) => `${basic.clientprice.length}个`,
  async open({ basic }) {
    const prices = await ask('wareClientPrice', { value: basic.clientprice })
    return prices && { clientprice: prices.value }
  },
})

const clientkindprice = page('clientkindprice', '等级价', {
  packed: true,
  shown: ({ plug }) => plug.pricetype === PRICE_TYPE_CLIENT_KIND,
  value: ({ basic }) =>
    `${basic.clientkindprice.filter(({ price }: SpecialPrice) => S2F(price) > 0).length}个`,
  async open({ basic, plug }) {
    const prices = await ask('wareClientKindPrice', {
      items: plug.client_kind,
      value: basic.clientkindprice,
    })
    return prices && { clientkindprice: prices.value }
  },
})

const stepprice = page('stepprice', '阶梯价', {
  packed: true,
  shown: ({ plug }) => plug.pricetype === PRICE_TYPE_STEP,
  value: ({ basic }) => (S2F(basic.stepprice0) ? '已设置' : '未设置'),
  open: async ({ basic }) => (await ask('wareStepPrice', { value: basic }))?.value,
})

const hasProps = ({ basic }: Editing) => !!S2I(basic.useprop)

const skus = page('sku', '属性设置', {
  shown: hasProps,
  value: () => '',
  async open({ basic, plug: { pricetype, client_kind } }) {
    const { prop, sku } = basic
    return (await ask('wareSkuEdit', { basic, prop, sku, pricetype, client_kind }))?.value
  },
})

export const ware: Kind = {
  cards: [
    { block: 'pictures', shown: ({ basic }) => hasCamera() || !!basic.image.length },
    {
      fields: [
        name(),
        text('code', '商品编号', { placeholder: '请输入编号' }),
        price('orderprice', '批发价'),
        price('retailprice', '零售价'),
        price('buyprice', '采购价'),
        unitname,
        text('barcode', '条码', { code: true }),
      ],
    },
    {
      title: '更多信息',
      fields: [
        text('pinyin', '拼音'),
        text('orderno', '排序值', { keyboard: 'numeric' }),
        record('brand_id', '品牌', 'brand', KVS_BASICTYPE_BRAND),
        record('parent_id', '分类', 'parent_name', KVS_BASICTYPE_ASSIGN, {
          subtype: ({ basictype }) => basictype,
        }),
        choice('isactive', '上下架', ['上架', '下架']),
        tag,
        text('standard', '规格'),
        text('waretype', '型号'),
        text('area', '产地'),
        text('manufacturer', '生产厂家'),
        record('stock_id', '所属仓库', 'stock', KVS_BASICTYPE_STOCK),
        text('allocation', '库位号'),
        text('keyword', '关键字'),
        amount('changepoint', '兑换积分'),
        amount('guidesumto', '导购提成额'),
        amount('guideper', '导购提成率'),
        amount('salesumto', '业务员提成额'),
        amount('saleper', '业务员提成率'),
        amount('weight', '基本单位重量'),
        amount('minorder', '起订量'),
        amount('handorder', '每手量'),
        choice('orderlimit', '订货限制', ['正常', '预售', '停售']),
        price('buylimitprice', '最高进价'),
        price('salelimitprice', '最低售价'),
        note('memo', '备注'),
      ],
    },
    {
      title: '辅助单位价格',
      block: 'units',
      fields: [mark('limitorderunit', '订货端只能使用批发单位')],
    },
    {
      title: '其他价格',
      shown: ({ basic }) => !S2I(basic.useprop) || !S2I(basic.usepropprice),
      fields: [clientprice, clientkindprice, stepprice],
    },
    {
      title: '批次保质期',
      fields: [
        mark('uselifeactive', '启用'),
        text('uselifeday', '保质期值', { keyboard: 'numeric' }),
        choice('uselifetype', '保质期类型', ['日', '月', '年']),
        text('uselifewarn', '提前报警天数', { placeholder: '提前报警天数', keyboard: 'numeric' }),
      ],
    },
    {
      title: '属性信息',
      fields: [
        mark('useprop', '使用辅助属性'),
        mark('usepropprice', '多种规格价格不同', { shown: hasProps }),
        skus,
      ],
    },
  ],
  also: ['content'],
  complete: completeWare,
  check: checkWare,
  pack: packWare,
}
