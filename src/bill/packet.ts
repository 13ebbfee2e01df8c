import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import {
  BILL_ORIENTATION_CHARGE,
  BILL_ORIENTATION_EXPRESS_PAYMENT,
  BILL_ORIENTATION_PAYMENT,
  BILL_ORIENTATION_PREFER,
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
} from '@/core/constants'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { ruleOf } from './keyRules'
import { initSettle } from './rows/settle'

type Detail = BillPacket['detail'][number]

/** Returns the bill in the format that the server expects for saving. */
export function packageData(bill: BaseBill, billstate: number): BillPacket {
  const { billid, billtype, card, receive, controls } = bill
  return Object.assign(
    {
      billid,
      billstate,
      billtype,
      detail: [...wareRowsToSend(bill), ...accountRowsToSend(bill), ...chargeAndPaymentRows(bill)],
      ...totalsToSend(bill),
      card_id: S2I(card?.id),
      ...receive,
      out_id: S2I(bill.data.bill?.out_id),
      ...vouchersToSend(bill),
      settle: createSettleRows(bill),
    },
    ...bill.keys.map((key) => ruleOf(key).send?.(controls[key], bill)),
  )
}

/**
 * Returns the totals to send. The paid amount contains only payments that were entered on this bill: the server adds
 * payments by other bills.
 */
function totalsToSend({ totals, paidAmount }: BaseBill) {
  const { warequantity, waresumto, taxation, billsumto } = totals
  const payment = { paysumto: paidAmount, balancesumto: billsumto - paidAmount }
  return { warequantity, waresumto, taxation, billsumto, ...payment }
}

function vouchersToSend(bill: BaseBill) {
  const { vouchers } = bill
  const cards = vouchers.save.filter(hasAmount)
  const cashCoupons = vouchers.cash_coupon.filter(hasAmount)
  // If the user has deleted the discount after picking coupons for it, these coupons are not used up.
  const hasDiscount = !!bill.amount('prefersumto')
  const discountCoupons = hasDiscount ? vouchers.prefer_coupon.filter(hasAmount) : []
  return {
    save: cards.map(({ save: card, sumto }) => ({ save_id: card.id, sumto })),
    cash_coupon: cashCoupons.map(({ cash_coupon: coupon, sumto }) => {
      return { cash_coupon_id: coupon.id, sumto }
    }),
    prefer_coupon: discountCoupons.map(({ prefer_coupon: coupon, sumto }) => {
      return { prefer_coupon_id: coupon.id, sumto }
    }),
  }
}

const hasAmount = ({ sumto }: { sumto: number }) => !!S2F(sumto)

const roundQuantity = (value: unknown) => F2F(value, DECIMAL_QUANTITY)
const roundPrice = (value: unknown) => F2F(value, DECIMAL_PRICE)
const roundAmount = (value: unknown) => F2F(value, DECIMAL_SUMTO)

/** Returns the goods rows in the server's format. Rows without a store of their own get the store of the bill. */
const wareRowsToSend = ({ wares, grid, controls }: BaseBill): Detail[] =>
  wares.map((row) => ({
    id: S2I(row.id),
    order_detail_id: S2I(row.order_detail_id),
    orientation: grid.orientation,
    ware_id: S2I(row.ware.id),
    prop_value_id: S2S(row.prop_value_id),
    batch_id: S2S(row.batch_id),
    blocknumber: S2S(row.blocknumber),
    productdate: S2I(row.productdate),
    expiredate: S2I(row.expiredate),
    provider_id: S2I(row.provider_id),
    pricetype: S2I(row.pricetype),
    stock_in_id: row.stock_in_id || S2I(controls.stock_in.value?.id),
    position_in_id: S2I(row.position_in_id),
    stock_out_id: row.stock_out_id || S2I(controls.stock_out.value?.id),
    position_out_id: S2I(row.position_out_id),
    barcode: S2S(row.barcode),
    unitno: S2I(row.unitno),
    unitname: S2S(row.unitname),
    unitrate: S2F(row.unitrate) || 1,
    quantity: roundQuantity(row.quantity),
    costprice: roundPrice(row.costprice),
    costsumto: roundAmount(S2F(row.quantity) * S2F(row.costprice)),
    price: roundPrice(row.price),
    discountprice: roundPrice(row.discountprice),
    taxprice: roundPrice(row.taxprice),
    sumto: roundAmount(row.sumto),
    discountsumto: roundAmount(row.discountsumto),
    taxation: roundAmount(row.taxation),
    taxsumto: roundAmount(row.taxsumto),
    discount: roundAmount(row.discount),
    taxrate: roundAmount(row.taxrate),
    originquantity: S2F(row.originquantity),
    originunitno: S2I(row.originunitno),
    state: S2I(row.state),
    promote_id: S2I(row.promote_id),
    serial: row.serial ?? [],
    memo: S2S(row.memo),
  }))

const accountRowsToSend = ({ accounts, grid }: BaseBill): Detail[] =>
  accounts.map(({ id, account, sumto }) => ({
    id: S2I(id),
    orientation: grid.orientation,
    account_id: S2I(account.id),
    sumto: S2F(sumto),
  }))

/**
 * Returns rows for the amounts that are booked on accounts: extra charges, the discount, the payments and the paid
 * freight. Rows without an account or amount are left out.
 */
function chargeAndPaymentRows(bill: BaseBill): Detail[] {
  const { data, controls, payment } = bill
  const { ACCOUNT_CHARGE_ID, ACCOUNT_PREFER_ID } = data.plug ?? {}
  const carrier = controls.express.value?.id
  return [
    {
      orientation: BILL_ORIENTATION_CHARGE,
      account_id: S2I(ACCOUNT_CHARGE_ID),
      sumto: bill.amount('chargesumto'),
    },
    {
      orientation: BILL_ORIENTATION_PREFER,
      account_id: S2I(ACCOUNT_PREFER_ID),
      sumto: bill.amount('prefersumto'),
    },
    ...payment.map(({ account, sumto }) => ({
      orientation: BILL_ORIENTATION_PAYMENT,
      account_id: S2I(account.id),
      sumto: S2F(sumto),
    })),
    {
      orientation: BILL_ORIENTATION_EXPRESS_PAYMENT,
      account_id: carrier ? S2I(controls.express_account.value?.id) : 0,
      sumto: bill.amount('expressdirpaysumto'),
      client_id: carrier,
    },
  ].filter(({ account_id, sumto }) => account_id && sumto)
}

/** Whether the user has changed the customer or supplier, or the total, since the bill was loaded. */
function hasNewPartnerOrAmount({ data, partnerControl, totals }: BaseBill) {
  const isSamePartner = S2I(data.bill?.client_id) === S2I(partnerControl.value?.id)
  const isSameAmount = roundAmount(data.bill?.billsumto) === roundAmount(totals.billsumto)
  return !isSamePartner || !isSameAmount
}

/**
 * Returns which bills this bill pays, and how much of each. A sale or purchase with a payment pays itself. A bill that
 * only records a payment pays other bills.
 */
function createSettleRows(bill: BaseBill): BillPacket['settle'] {
  const paysOtherBills = bill.has('settle')
  if (paysOtherBills) return settledBillsToSend(bill)
  return bill.paidAmount ? [{ sumto: bill.paidAmount }] : []
}

/** Returns the bills that this payment settles. After a change of customer, supplier or total, there are none. */
function settledBillsToSend(bill: BaseBill) {
  if (hasNewPartnerOrAmount(bill)) return []
  const settledBills = bill.settle.filter(({ settle_bill_id, sumto }) => settle_bill_id && sumto)
  const rows = settledBills.map(({ settle_billtype, settle_bill_id, sumto, express }) => {
    return { settle_billtype, settle_bill_id, sumto, express }
  })
  return initSettle(bill.billtype, rows)
}
