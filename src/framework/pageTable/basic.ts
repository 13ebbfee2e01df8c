/*
 * Turns the parameters with which a page is opened into a description of its header and its
 * component. Rows with parameters name them in `pick`, so one that is not listed does not reach
 * the component. Optional buttons are written as `condition && BUTTON`, because `page` leaves out
 * a false one. The rows keep no state; they compute caption and buttons anew for each description.
 */
import { getBasicAction } from '@/actions'
import { getBasicName } from '@/trade'
import { S2S } from '@/core/comDriver'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import type { ParamOf } from '@/core/pages'
import { ADD, CONFIRM, FILTER, SAVE, page, pick, type PageRows } from './description'

/**
 * List and editor share this, so their captions start with the same name. `accounttype` matters
 * too: type 309 with `[101]` gives 银行, hence the caption 银行管理.
 */
const recordTypeName = ({ basictype, accounttype }: ParamOf<'basicList' | 'basicEdit'>) =>
  getBasicName(basictype, accounttype)

/**
 * Whether the client can create records of this type. If so, the list has a button for this. The user's right is
 * checked when the button is tapped.
 */
const canAdd = ({ basictype, accounttype }: ParamOf<'basicList'>) => {
  // Where a list covers several account types, the first decides. Type 309 with `[100, 101]` gets
  // no add button, while 101 alone gets one.
  const firstAccountType = Array.isArray(accounttype) ? accounttype[0] : accounttype
  return !!getBasicAction(basictype, 'add', firstAccountType)
}

/**
 * `as const` keeps the literal names, so that `pick` can check them against the parameters of each
 * page that uses this list.
 */
const skuKeys = ['basic', 'prop', 'sku', 'pricetype', 'client_kind'] as const

/**
 * Pages for goods, customers and other basic records, and pages on which the user chooses e.g. a unit or an account.
 */
export const basicPages: PageRows = {
  // The place of each button is fixed. If `canAdd` gives false, `right` stays empty and the filter
  // button of a goods list is still `right2`.
  basicList: (param) =>
    page(
      'back',
      recordTypeName(param) + (param.select ? '选择' : '管理'),
      'lx-table-basic-list',
      pick(
        param,
        'basictype',
        'subtype',
        'select',
        'multi',
        'accounttype',
        'clienttype',
        'stock_id',
      ),
      {},
      canAdd(param) && ADD,
      param.basictype === KVS_BASICTYPE_WARE && FILTER,
    ),
  // An id of 0 counts as a new record, just like a missing one: type 308 gives 商品新增 with id 0 and
  // 商品编辑 with id 5.
  basicEdit: (param) =>
    page(
      'back',
      recordTypeName(param) + (param.basicid ? '编辑' : '新增'),
      'lx-basic-edit',
      pick(param, 'basictype', 'subtype', 'basicid', 'accounttype'),
      { footer: true, serverMethod: 'basicEdit' },
      SAVE,
    ),
  basicSetup: () => page('cancel', '基本信息', 'lx-kvs-basic-setup'),

  wareClientPrice: (param) =>
    page('cancel', '客户价', 'lx-ware-client-price', pick(param, 'value'), {}, ADD),
  wareClientKindPrice: (param) =>
    page('cancel', '客户等级价', 'lx-ware-client-kind-price', pick(param, 'items', 'value')),
  wareStepPrice: (param) => page('cancel', '阶梯价', 'lx-ware-step-price', pick(param, 'value')),
  wareSkuEdit: (param) => page('cancel', '属性设置', 'lx-ware-sku-edit', pick(param, ...skuKeys)),
  warePropertyEdit: (param) =>
    page('cancel', '属性设置', 'lx-ware-property-edit', pick(param, ...skuKeys)),
  warePropertyInfo: (param) =>
    page('cancel', '属性设置', 'lx-ware-property-info', pick(param, ...skuKeys), {}, CONFIRM),

  // `S2S` lets a missing caption end up as just 选择. The confirm button appears only if several
  // items can be chosen; `!!` is needed because `page` takes a button, undefined or false there,
  // but no other value.
  simpleSelect: (param) =>
    page(
      'cancel',
      S2S(param.caption) + '选择',
      'lx-simple-select',
      pick(param, 'items', 'value', 'multi'),
      {},
      !!param.multi && CONFIRM,
    ),
  selectApp: () => page('cancel', '选择应用', 'lx-select-app'),
  selectClientLinker: (param) =>
    page('cancel', '选择联系人', 'lx-select-client-linker', pick(param, 'client_id'), {
      serverMethod: 'clientlinker',
    }),
  selectUnit: (param) =>
    page('cancel', '商品单位选择', 'lx-select-ware-unit', pick(param, 'ware_id'), {
      serverMethod: 'wareunit',
    }),
  selectBatch: (param) =>
    page(
      'cancel',
      '商品批次选择',
      'lx-select-ware-batch',
      pick(param, 'ware_id', 'prop_value_id', 'stock_id', 'position_id'),
      { serverMethod: 'warebatch' },
    ),
  multiAccountSelect: (param) =>
    page(
      'cancel',
      '支付方式',
      'lx-multi-account-select',
      pick(param, 'payment', 'sumto', 'billtype', 'control_id', 'readmode'),
      { serverMethod: 'basicList' },
      CONFIRM,
    ),
  billSelect: () => page('cancel', '单据筛选', 'lx-bill-type-select'),
  skuSelect: () => page('cancel', '选择商品', 'lx-sku-select'),
  billCardShow: (param) => page('back', '会员信息', 'lx-bill-card-show', pick(param, 'card')),
  inputMemo: () => page('cancel', '物流信息', 'lx-input-memo', {}, { footer: true }),
}
