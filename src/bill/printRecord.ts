/*
 * Converts a bill into plain records whose keys are the Chinese names used by print templates.
 * `packagePrint` builds the header, the rows and the payments once and then arranges them for one
 * of two formats. The helpers read the bill without changing it, so amounts are printed as last
 * calculated and callers must bring the totals up to date first. Renaming a key here breaks the
 * templates that refer to it.
 */
import { getBillStateName, getOrientationName } from '@/trade'
import type { PrintRecord } from '@/bridges/receipt'
import { F2F, S2F, S2S } from '@/core/comDriver'
import { BILL_STATE_DRAFT, DECIMAL_SUMTO } from '@/core/constants'
import { formatStampDate } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import type { BaseBill } from './BaseBill'
import { ruleOf } from './keyRules'
import type { GoodsRow } from './rows/row'

/**
 * Returns the data of the bill under the names that print templates use. With `mobile`, the format is that of the
 * receipt printer, otherwise that of the print tool (a program in the shop's network).
 */
export function packagePrint(bill: BaseBill, mobile: boolean): PrintRecord {
  const header = headerToPrint(bill)
  // Bills whose grid has an `accounttype` list accounts instead of goods, so their rows come from
  // `bill.accounts` and not from `bill.wares`.
  const hasAccountRows = 'accounttype' in bill.grid
  const rows = hasAccountRows ? accountRowsToPrint(bill) : goodsRowsToPrint(bill)
  // `undefined` means that this bill has no payment field. The receipt printer then gets an empty
  // list, while the record for the print tool lacks the key altogether.
  const payments = bill.has('payment') ? paymentsToPrint(bill) : undefined
  if (mobile) return { ...header, 明细数据: rows, 支付数据: payments ?? [] }

  // The print tool finds the rows under a name that depends on the orientation of the grid, such
  // as 明细数据_出库 for a sale.
  const rowsCaption = getOrientationName(bill.grid.orientation) ?? ''
  const record: PrintRecord = { 表头数据: [header], [rowsCaption]: rows }
  if (payments) record.付款信息 = payments
  record.会员数据 = [memberCardToPrint(bill)]
  record.储值数据 = storedValueCardsToPrint(bill)
  return record
}

const roundAmount = (value: unknown) => F2F(value, DECIMAL_SUMTO)

/** Print templates may rely on the state "draft": they have always received it, even for posted bills. */
const STATE_FOR_TEMPLATES = BILL_STATE_DRAFT

function headerToPrint(bill: BaseBill): PrintRecord {
  const { totals, partnerControl, keys, controls } = bill
  // Without a partner, or without the requested balance, this gives 0, so the four balance fields
  // are present in each header.
  const partnerBalance = (name: string) => S2F(partnerControl.value?.[name])
  // The fields of the bill add their own entries, such as 客户. They come last and would replace a
  // fixed entry of the same name. A key without a `print` rule yields `undefined`, which
  // `Object.assign` skips.
  return Object.assign(
    {
      平台名称: S2S(lxapp.tenant_app?.app_name),
      客服电话: S2S(lxapp.tenant_app?.service_tel),
      单据状态: getBillStateName(bill.billtype, STATE_FOR_TEMPLATES),
      合计数量: totals.warequantity,
      合计金额: roundAmount(totals.waresumto),
      单据金额: roundAmount(totals.billsumto),
      已付金额: roundAmount(totals.paysumto),
      未付金额: roundAmount(totals.balancesumto),
      应收款: partnerBalance('receivesumto'),
      预收款: partnerBalance('prereceivesumto'),
      应付款: partnerBalance('payablesumto'),
      预付款: partnerBalance('prepayablesumto'),
    },
    ...keys.map((key) => ruleOf(key).print?.(controls[key], bill)),
  )
}

const goodsRowsToPrint = (bill: BaseBill) => bill.wares.map((row) => goodsRowToPrint(row, bill))

function goodsRowToPrint(row: GoodsRow, { grid, controls }: BaseBill): PrintRecord {
  const { ware } = row
  // A store set on the row wins over the store of the bill. The bill's store is read only if the
  // grid has that side; a side without either prints as empty text.
  const storeName = (side: 'stock_in' | 'stock_out') => {
    const usesStore = side in grid
    const storeOfBill = usesStore ? controls[side].text : ''
    return row[`${side}_name`] || storeOfBill
  }
  // Texts of the goods that may be missing go through `S2S`, so that templates get an empty text.
  // Prices and amounts are passed on as the row holds them, without the rounding applied to the
  // header.
  return {
    商品编号: S2S(ware.code),
    商品名称: S2S(ware.name),
    规格: S2S(ware.standard),
    型号: S2S(ware.waretype),
    产地: S2S(ware.area),
    生产厂家: S2S(ware.manufacturer),
    商品属性: row.prop_value_name,
    商品条码: S2S(row.barcode),
    商品单位: row.unitname,
    单位关系: S2S(ware.unittext),
    入库仓库: storeName('stock_in'),
    入库货位: row.position_in_name,
    出库仓库: storeName('stock_out'),
    出库货位: row.position_out_name,
    批号: S2S(row.blocknumber),
    生产日期: formatStampDate(row.productdate),
    过期日期: formatStampDate(row.expiredate),
    供应商: row.provider_name,
    数量: row.quantity,
    单价: row.price,
    金额: row.sumto,
    折扣: row.discount,
    折后单价: row.discountprice,
    折后金额: row.discountsumto,
    税率: row.taxrate,
    税额: row.taxation,
    税后单价: row.taxprice,
    税后金额: row.taxsumto,
    原始数量: S2F(row.originquantity),
    原始单位: S2S(row.originunitname),
    备注: row.memo,
  }
}

/**
 * Account rows use the same three names as payments, plus the memo. Rows with an amount of 0 are
 * kept.
 */
const accountRowsToPrint = ({ accounts }: BaseBill): PrintRecord[] =>
  accounts.map(({ account, sumto, memo }) => ({
    ...accountToPrint({ account, sumto }),
    备注: memo,
  }))

const accountToPrint = ({ account, sumto }: BaseBill['payment'][number]) => ({
  科目编号: S2S(account.code),
  科目名称: S2S(account.name),
  金额: S2F(sumto),
})

function paymentsToPrint({ payment }: BaseBill): PrintRecord[] {
  // Print templates expect a row even if nothing was paid.
  const emptyRow = accountToPrint({ account: {}, sumto: 0 })
  if (!payment.length) return [emptyRow]
  return payment.filter(({ account, sumto }) => account.id && sumto).map(accountToPrint)
}

/**
 * Returns a complete row even without a card, with empty texts and 0 points, because
 * `packagePrint` puts it into the list unconditionally.
 */
const memberCardToPrint = ({ card }: BaseBill): PrintRecord => ({
  手机号码: S2S(card?.client_operator_name),
  会员卡号: S2S(card?.name),
  会员卡类型: S2S(card?.card_type_name),
  发卡日期: formatStampDate(card?.startdate),
  到期日期: formatStampDate(card?.enddate),
  出生日期: formatStampDate(card?.holderbirthday),
  经办人: S2S(card?.person_name),
  当前积分: S2F(card?.currentpoint),
})

/**
 * Prints only the cards that are charged. If cards of 20 and 10 were picked but 15 is paid by
 * card, the second has a share of 0 and is left out. 余额 is the amount stored with the card, 金额 the
 * share that this bill takes from it.
 */
const storedValueCardsToPrint = ({ vouchers }: BaseBill): PrintRecord[] =>
  vouchers.save
    .filter(({ sumto }) => S2F(sumto))
    .map(({ save: card, sumto }) => ({
      手机号码: S2S(card.client_operator_name),
      会员卡号: S2S(card.name),
      发卡日期: formatStampDate(card.createtime),
      到期日期: formatStampDate(card.enddate),
      经办人: S2S(card.person_name),
      余额: S2F(card.sumto),
      金额: S2F(sumto),
    }))
