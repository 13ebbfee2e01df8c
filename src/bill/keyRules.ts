import { getClientPayModeName } from '@/trade'
import {
  S2F,
  S2I,
  S2S,
  dateToStamp,
  formatDate,
  stampToDateTime,
  type Stamp,
} from '@/core/comDriver'
import {
  BILL_STATE_CHECKED,
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  BILL_STATE_PRICEED,
  BILL_STATE_RECEIVED,
  BILL_STATE_SENDED,
  BILL_STATE_STOCKED,
  BILL_STATE_TEMP,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import type { Basic, BillHeader } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { BillControl } from './BillState'
import type { BillKey } from './billKeys'
import { amountText } from './amountText'
import { recordOrPlaceholder } from './recordOrPlaceholder'
import { hasVoucherPayment } from './payment'
import { findFirstFault } from './rows/check'

/**
 * The rule for one field or button of a bill. To show, check, save or print a bill, the client goes through its fields
 * and calls the matching function of each rule.
 */
export interface KeyRule {
  /** Fills the field (`control`) from the bill that the server has sent (`record`). */
  show?: (control: BillControl, record: Partial<BillHeader>) => void
  /** Whether the field or button is visible. By default, it always is. */
  visible?: (bill: BaseBill) => boolean
  /** Whether the field can be changed or the button pressed. By default, only while the bill is editable. */
  allow?: (bill: BaseBill) => boolean
  /** Returns an error message if the value prevents saving. */
  check?: (control: BillControl, bill: BaseBill) => string | false | undefined
  /** Returns what this field adds to the data that is sent when the bill is saved. */
  send?: (control: BillControl, bill: BaseBill) => object
  /** Returns the texts and numbers to print, with their captions as keys. */
  print?: (control: BillControl, bill: BaseBill) => Record<string, unknown>
}

/** Creates the `KeyRule` of a text field. Pass `sentField` if sent bills use another name than loaded bills. */
const textFieldRule = (
  field: keyof BillHeader,
  caption: string,
  sentField: string = field,
): KeyRule => ({
  show: (control, record) => (control.text = S2S(record[field])),
  send: ({ text }) => ({ [sentField]: text }),
  print: ({ text }) => ({ [caption]: text }),
})

const amountFieldRule = (field: keyof BillHeader, caption: string): KeyRule => ({
  show: (control, record) => (control.text = amountText(record[field])),
  send: ({ text }) => ({ [field]: S2F(text) }),
  print: ({ text }) => ({ [caption]: S2F(text) }),
})

const startOfDay = (stamp: Stamp) => dateToStamp(stampToDateTime(stamp))
const dateText = (stamp: Stamp) => (stamp ? formatDate(stampToDateTime(stamp)) : '')

/** Creates the `KeyRule` of a field with a date but no time. The server gets the time at which this day begins. */
const dateFieldRule = (field: keyof BillHeader, caption: string): KeyRule => ({
  show: (control, record) => (control.stamp = S2I(record[field])),
  send: ({ stamp }) => ({ [field]: startOfDay(stamp) }),
  print: ({ stamp }) => ({ [caption]: dateText(stamp) }),
})

/** Returns the record to which a field of the bill refers, or a placeholder if that record no longer exists. */
function referredRecord(bill: Partial<BillHeader>, field: keyof BillHeader) {
  const fields = bill as Record<string, unknown>
  const record = fields[field] as Basic | undefined
  const recordId = fields[`${field}_id`]
  return recordOrPlaceholder(record, recordId) as Basic | undefined
}

/**
 * Creates the `KeyRule` of a field that refers to another record, e.g. a warehouse. The server sends and receives the
 * id of this record in `<field>_id`. `getBillEdit` loads the record itself into `field`.
 */
const referenceFieldRule = (
  field: keyof BillHeader,
  caption: string,
  missingMessage = '',
): KeyRule => ({
  show(control, record) {
    control.value = referredRecord(record, field)
    control.text = S2S(control.value?.name)
  },
  check: ({ value }) => !value && missingMessage,
  send: ({ value }) => (value ? { [`${field}_id`]: value.id } : {}),
  print: ({ text }) => ({ [caption]: text }),
})

const ruleCheckedIfSettingIsOn = (setting: string, rule: KeyRule): KeyRule => ({
  ...rule,
  check(control, bill) {
    const isSettingOn = !!S2I(lxapp.system?.[setting])
    if (isSettingOn) return rule.check?.(control, bill)
  },
})

const contactFields = {
  联系人: 'linkman',
  电话: 'tel',
  邮箱: 'email',
  地址: 'address',
  qq: 'qq',
  微信: 'weixin',
}

/** Returns a customer's or supplier's contact data for printing. */
const contactTexts = (partner?: Basic) => {
  const texts = Object.entries(contactFields).map(([caption, field]) => {
    return [caption, S2S(partner?.[field])]
  })
  return Object.fromEntries(texts)
}

/** Creates the `KeyRule` of the field for the customer or supplier, whose contact data is printed with the bill. */
const partnerFieldRule = (caption: string): KeyRule => {
  const rule = referenceFieldRule('client', caption, '请选择往来单位！')
  return {
    ...rule,
    check(control, bill) {
      if (!bill.clientCanBeEmpty) return rule.check?.(control, bill)
    },
    print: ({ text, value }) => ({ [caption]: text, ...contactTexts(value) }),
  }
}

const freightKeys: BillKey[] = ['express', 'express_account', 'expresssumto', 'expressdirpaysumto']

function checkFreight(_: BillControl, { keys, controls }: BaseBill) {
  const hasFreight = freightKeys.every((key) => keys.includes(key))
  if (!hasFreight) return
  const due = S2F(controls.expresssumto.text)
  const paid = S2F(controls.expressdirpaysumto.text)
  if (paid > due) return '运费支付金额不能大于运费金额！'
  if (due && !controls.express.value) return '请选择运输单位！'
  if (paid && !controls.express_account.value) return '请选择运费支付账户！'
}

export const addressLine = (record: Partial<BillHeader>) => {
  const recipient = [record.receivecompany, record.receivelinkman, record.receivetel]
  const place = [
    record.receiveprovince,
    record.receivecity,
    record.receivecounty,
    record.receiveaddress,
  ]
  return `${recipient.map(S2S).join(' ')} ${place.map(S2S).join('')}`.trim()
}

/**
 * The rule of the two payment fields, account and amount. The amount is locked if there are several payments, or one by
 * card or cash coupon: such payments are changed on the pages where they were entered.
 */
const paymentRule: KeyRule = {
  allow: ({ editable, payment }) => editable && payment.length <= 1 && !hasVoucherPayment(payment),
}

const buttonRule = (visible: (bill: BaseBill) => boolean): KeyRule => ({
  visible,
  allow: (bill) => bill.loaded && visible(bill),
})

const isInState =
  (...states: number[]) =>
  ({ billstate }: BaseBill) =>
    states.includes(billstate)
const isBeforeState =
  (state: number) =>
  ({ billstate }: BaseBill) =>
    billstate < state

const permanentButton = buttonRule(() => true)
/** For buttons that are only visible while the bill can be edited. */
const editButton = buttonRule(isInState(BILL_STATE_TEMP, BILL_STATE_DRAFT))
const postedButton = buttonRule(isInState(BILL_STATE_OVER))

const rules: Partial<Record<BillKey, KeyRule>> = {
  createtime: {
    show: (control, record) => (control.stamp = S2I(record.createtime)),
    check: ({ stamp }) => !stamp && '请输入单据日期！',
    send: ({ stamp }) => ({ createtime: stamp }),
    print: ({ stamp }) => ({ 单据日期: formatStamp(stamp) }),
  },
  number: {
    ...textFieldRule('number', '单据编号'),
    check: ({ text }) => !text && '请输入单据编号！',
  },
  memo: textFieldRule('memo', '单据备注'),
  comment: textFieldRule('comment', '附加说明'),
  summary: textFieldRule('summary', '单据摘要'),

  provider: partnerFieldRule('供应商'),
  customer: partnerFieldRule('客户'),
  person: ruleCheckedIfSettingIsOn(
    'bill_must_select_person',
    referenceFieldRule('person', '经手人', '请选择经手人！'),
  ),
  branch: ruleCheckedIfSettingIsOn(
    'bill_must_select_branch',
    referenceFieldRule('branch', '部门', '请选择部门！'),
  ),
  stock_in: referenceFieldRule('stock_in', '入库仓库', '请选择仓库！'),
  stock_out: referenceFieldRule('stock_out', '出库仓库', '请选择仓库！'),
  express: { ...referenceFieldRule('express', '物流公司'), check: checkFreight },
  express_account: referenceFieldRule('express_account', '运费账户'),
  receive: {
    show: (control, record) => (control.text = addressLine(record)),
    print: (_, { receive }) => ({
      收货人: S2S(receive.receivelinkman),
      收货人电话: S2S(receive.receivetel),
      收货省: S2S(receive.receiveprovince),
      收货市: S2S(receive.receivecity),
      收货区: S2S(receive.receivecounty),
      收货人地址: S2S(receive.receiveaddress),
    }),
  },
  customerpaymode: {
    show: (control, { client }) => (control.text = getClientPayModeName(client?.paymode)),
    allow: () => false,
  },

  paydate: dateFieldRule('paydate', '付款期限'),
  todate: dateFieldRule('todate', '收货日期'),
  expressno: textFieldRule('express_no', '物流单号', 'expressno'),
  defdiscount: amountFieldRule('defdiscount', '默认折扣'),
  deftax: amountFieldRule('deftax', '默认税率'),
  chargesumto: amountFieldRule('chargesumto', '其它费用'),
  cutsumto: amountFieldRule('cutsumto', '抹零'),
  discount: amountFieldRule('discount', '整单折扣'),
  discountsumto: amountFieldRule('discountsumto', '整单折让'),
  prefercouponsumto: amountFieldRule('prefercouponsumto', '优惠券金额'),
  prefersumto: amountFieldRule('prefersumto', '优惠金额'),
  expresssumto: amountFieldRule('expresssumto', '应付运费'),
  expressdirpaysumto: amountFieldRule('expressdirpaysumto', '实付运费'),

  payment: paymentRule,
  paymentsumto: paymentRule,
  grdMain: {
    check: (_, { grid, wares, accounts }) =>
      findFirstFault(grid, 'accounttype' in grid ? accounts : wares),
  },
  cardname: {
    show: (control, { card }) => (control.text = S2S(card?.name)),
    visible: ({ controls }) => !!controls.cardname.text,
    allow: ({ loaded }) => loaded,
  },

  actionselectware: editButton,
  actionselectaccount: editButton,
  actioncard: editButton,
  actionsave: editButton,
  actioncashcoupon: editButton,
  actionprefercoupon: editButton,
  actiondraft: editButton,
  actioncheck: editButton,
  actionuncheck: buttonRule(
    ({ billstate }) =>
      billstate === BILL_STATE_CHECKED ||
      (billstate === BILL_STATE_STOCKED && !S2I(lxapp.system?.dhd_out_stock)),
  ),
  actionprice: buttonRule(isBeforeState(BILL_STATE_PRICEED)),
  actionstock: buttonRule(isBeforeState(BILL_STATE_STOCKED)),
  actionsend: buttonRule(isBeforeState(BILL_STATE_SENDED)),
  actionreceive: buttonRule(isBeforeState(BILL_STATE_RECEIVED)),
  actionover: buttonRule(({ billtype, billstate }) =>
    billtype === PLQ_BACK_BILLTYPE ? billstate === BILL_STATE_CHECKED : billstate < BILL_STATE_OVER,
  ),
  actioncancel: buttonRule(isInState(BILL_STATE_DRAFT)),
  actionforceover: buttonRule(
    ({ billstate }) => billstate >= BILL_STATE_PRICEED && billstate <= BILL_STATE_RECEIVED,
  ),
  actionunover: postedButton,
  actionred: postedButton,
  actionaccountdetail: postedButton,
  actionprint: permanentButton,
  actionprev: permanentButton,
  actionnext: permanentButton,
  actiongather: permanentButton,
}

/** Returns the rule of a field or button. If this rule is empty, the defaults in `KeyRule` apply. */
export const ruleOf = (key: BillKey): KeyRule => rules[key] ?? {}
