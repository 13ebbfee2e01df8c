/*
 * Describes the form for goods, the largest of the forms, and the pages that open from it. Each
 * `open` function starts a picker or page with values from `basic` and `plug`, waits for it and
 * returns the members of the record to change, or nothing if the page gave no result. Cards and
 * fields are shown or hidden by `shown`, which reads the current record, so ticking a checkbox can
 * change the rest of the form. Loading, checking and saving are left to the functions from
 * `wareRecord`.
 */
import { openPage } from '@/core/appDriver'
import { hasCamera, S2F, S2I, S2S } from '@/core/comDriver'
import {
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_STOCK,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import { pickIndex } from '@/kit/pickers'
import type { SpecialPrice } from '../../prices/priceList'
import {
  choiceField,
  checkboxField,
  nameField,
  noteField,
  pageField,
  recordField,
  textField,
} from '../fields'
import type { EditState, Kind } from '../kind'
import { findSkuFault, prepareWareForForm, convertWareForServer } from '../wareRecord'

/**
 * Prices are marked `isConvertedByKind`, which leaves their conversion to `convertWareForServer`.
 * A price built with `decimalField` instead would lack this mark.
 */
const priceField = (key: string, caption: string) =>
  textField(key, caption, { keyboard: 'decimal', isConvertedByKind: true })
const decimalField = (key: string, caption: string) =>
  textField(key, caption, { keyboard: 'decimal' })

/**
 * Offers the current unit first and then the known ones.
 */
async function pickBasicUnit({ basic, plug }: EditState) {
  // The set removes duplicates and the filter drops an empty unit: with the unit "箱" and the known
  // units "个" and "箱", the list is "箱", "个". The index that is picked refers to this list, not to
  // `plug.unit`.
  const names = [...new Set([basic.unitname, ...(plug.unit ?? [])])].filter(Boolean)
  const index = await pickIndex('基本单位', names)
  // Compare with undefined, because index 0 is a valid choice.
  return index === undefined ? undefined : { unitname: names[index] }
}

const unitField = pageField('unitname', '基本单位', {
  value: ({ basic }) => S2S(basic.unitname),
  open: pickBasicUnit,
})

/**
 * The page is given the ids of the chosen tags, but its result replaces `basic.tag` as it is. It
 * must therefore consist of entries with `id` and `name`, which the field and the next call read.
 */
async function chooseTags({ basic, plug }: EditState) {
  const tags: { id: number }[] = basic.tag
  const chosen = await openPage('simpleSelect', {
    caption: '标签',
    items: plug.tag ?? [],
    value: tags.map(({ id }) => id),
    multi: true,
  })
  return chosen && { tag: chosen.value }
}

const tagField = pageField('tag', '标签', {
  // Needs `basic.tag` to be a list, also for goods without tags.
  value: ({ basic }) => basic.tag.map(({ name }: { name: string }) => name).join(' '),
  open: chooseTags,
})

async function editClientPrices({ basic }: EditState) {
  const edited = await openPage('wareClientPrice', { value: basic.clientprice })
  return edited && { clientprice: edited.value }
}

const clientPriceField = pageField('clientprice', '客户价', {
  isConvertedByKind: true,
  // Counts all entries, whereas the grade prices below count only those with a price.
  value: ({ basic }) => `${basic.clientprice.length}个`,
  open: editClientPrices,
})

async function editGradePrices({ basic, plug }: EditState) {
  const edited = await openPage('wareClientKindPrice', {
    items: plug.client_kind,
    value: basic.clientkindprice,
  })
  return edited && { clientkindprice: edited.value }
}

const gradePriceField = pageField('clientkindprice', '等级价', {
  isConvertedByKind: true,
  // Grade prices and step prices exclude each other: `plug.pricetype` has one value, so at most
  // one of the two fields is shown.
  shown: ({ plug }) => plug.pricetype === PRICE_TYPE_CLIENT_KIND,
  // Entries without a price are not counted: the prices "", 0 and 12.5 give "1个".
  value: ({ basic }) =>
    `${basic.clientkindprice.filter(({ price }: SpecialPrice) => S2F(price) > 0).length}个`,
  open: editGradePrices,
})

/**
 * Step prices are spread over several members of the record. The page therefore gets the whole
 * record, and its value is returned as the set of changes without a key around it.
 */
async function editPriceSteps({ basic }: EditState) {
  const edited = await openPage('wareStepPrice', { value: basic })
  return edited?.value
}

const stepPriceField = pageField('stepprice', '阶梯价', {
  isConvertedByKind: true,
  shown: ({ plug }) => plug.pricetype === PRICE_TYPE_STEP,
  // The first step decides: if `stepprice0` is zero or empty, the prices count as not set,
  // whatever the other steps hold.
  value: ({ basic }) => (S2F(basic.stepprice0) ? '已设置' : '未设置'),
  open: editPriceSteps,
})

/**
 * `useprop` is converted to a number first, because the text "0" would count as true.
 */
const hasProps = ({ basic }: EditState) => !!S2I(basic.useprop)

/**
 * Properties and variants are edited together, so the result may change several members and is
 * returned without a key of its own.
 */
async function editSkus({ basic, plug: { pricetype, client_kind } }: EditState) {
  const { prop, sku } = basic
  const edited = await openPage('wareSkuEdit', { basic, prop, sku, pricetype, client_kind })
  return edited?.value
}

const skuField = pageField('sku', '属性设置', {
  shown: hasProps,
  // The caption alone is shown; the field only serves to open the page.
  value: () => '',
  open: editSkus,
})

export const ware: Kind = {
  cards: [
    { block: 'pictures', shown: ({ basic }) => hasCamera() || !!basic.image.length },
    {
      fields: [
        nameField(),
        textField('code', '商品编号', { placeholder: '请输入编号' }),
        priceField('orderprice', '批发价'),
        priceField('retailprice', '零售价'),
        priceField('buyprice', '采购价'),
        unitField,
        textField('barcode', '条码', { isBarcode: true }),
      ],
    },
    {
      title: '更多信息',
      fields: [
        textField('pinyin', '拼音'),
        textField('orderno', '排序值', { keyboard: 'numeric' }),
        recordField('brand_id', '品牌', 'brand', KVS_BASICTYPE_BRAND),
        recordField('parent_id', '分类', 'parent_name', KVS_BASICTYPE_ASSIGN, {
          subtype: ({ basictype }) => basictype,
        }),
        choiceField('isactive', '上下架', ['上架', '下架']),
        tagField,
        textField('standard', '规格'),
        textField('waretype', '型号'),
        textField('area', '产地'),
        textField('manufacturer', '生产厂家'),
        recordField('stock_id', '所属仓库', 'stock', KVS_BASICTYPE_STOCK),
        textField('allocation', '库位号'),
        textField('keyword', '关键字'),
        decimalField('changepoint', '兑换积分'),
        decimalField('guidesumto', '导购提成额'),
        decimalField('guideper', '导购提成率'),
        decimalField('salesumto', '业务员提成额'),
        decimalField('saleper', '业务员提成率'),
        decimalField('weight', '基本单位重量'),
        decimalField('minorder', '起订量'),
        decimalField('handorder', '每手量'),
        choiceField('orderlimit', '订货限制', ['正常', '预售', '停售']),
        priceField('buylimitprice', '最高进价'),
        priceField('salelimitprice', '最低售价'),
        noteField('memo', '备注'),
      ],
    },
    {
      title: '辅助单位价格',
      block: 'units',
      fields: [checkboxField('limitorderunit', '订货端只能使用批发单位')],
    },
    {
      title: '其他价格',
      // Hidden only if properties are in use and each variant has its own price. Both have to be
      // checked: `usepropprice` can still be 1 after `useprop` was switched off, since its
      // checkbox is then merely hidden. With 0 and 1 the card is shown, with 1 and 1 it is not.
      shown: ({ basic }) => !S2I(basic.useprop) || !S2I(basic.usepropprice),
      fields: [clientPriceField, gradePriceField, stepPriceField],
    },
    {
      title: '批次保质期',
      fields: [
        checkboxField('uselifeactive', '启用'),
        textField('uselifeday', '保质期值', { keyboard: 'numeric' }),
        choiceField('uselifetype', '保质期类型', ['日', '月', '年']),
        textField('uselifewarn', '提前报警天数', {
          placeholder: '提前报警天数',
          keyboard: 'numeric',
        }),
      ],
    },
    {
      title: '属性信息',
      fields: [
        checkboxField('useprop', '使用辅助属性'),
        checkboxField('usepropprice', '多种规格价格不同', { shown: hasProps }),
        skuField,
      ],
    },
  ],
  extraKeys: ['content'],
  prepareForForm: prepareWareForForm,
  check: findSkuFault,
  convertForServer: convertWareForServer,
}
