import { runAction } from '@/actions'
import { S2S } from '@/core/comDriver'
import {
  ACTION_CARD_ADD,
  ACTION_CARD_ADD_SERVICE,
  ACTION_CARD_DEC_SERVICE,
  ACTION_CARD_POINT_CHANGE,
  ACTION_CARD_SERVICE,
  ACTION_CASH_COUPON_ADD,
  ACTION_PREFER_COUPON_TYPE_ADD,
  ACTION_RETAIL_BACK_BILL_EDIT,
  ACTION_SAVE_ADD,
  ACTION_SAVE_PASSWORD,
  ACTION_SAVE_RECHARGE,
} from '@/core/constants'
import { PLEASE_WAIT } from '@/framework'
import { getCardData } from '@/server'
import type { BillCard } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { changeGridWare } from './rows/edit'
import { isGift } from './rows/row'

/** Applies a member card to the bill. Its number is taken from the card field, otherwise the user is asked for it. */
export async function btnCardClick(bill: BaseBill) {
  const { form, controls } = bill
  if (!bill.editable) return form.showTip('单据状态错误！')
  if (!bill.has('actioncard')) return
  const typedCardNo = controls.inputcardno.text
  controls.inputcardno.text = ''
  const cardNo = typedCardNo || (await form.showInput('请输入').catch(() => ''))
  await loadCardData(bill, cardNo)
}

/** Loads the active card with this number. Shows a message if there is none, or more than one. */
export async function loadCardData(bill: BaseBill, cardNo: string) {
  if (!cardNo) return
  const onlyActive = 1
  const findCard = () => getCardData(cardNo, null, null, onlyActive)
  const found = await bill.form.read(findCard, PLEASE_WAIT)
  if (!found) return
  if (!found.length) return bill.form.showTip('没有找到相关会员卡信息！')
  if (found.length > 1) return bill.form.showTip('刷卡失败，搜索到多个会员卡信息！')
  await showCardData(bill, found[0])
}

/** Sets or removes the member card, and updates all prices. */
export async function showCardData(bill: BaseBill, card?: BillCard) {
  bill.card = card
  bill.controls.cardname.text = S2S(card?.name)
  const soldRows = bill.wares.filter((row) => !isGift(row))
  for (const row of soldRows) {
    // Promotions are applied once, after the last price.
    const isLast = row === soldRows.at(-1)
    await changeGridWare(bill, row, 'wareunit', { calcPromote: isLast })
  }
}

/** Returns a click handler that opens the page of an action. "Save" in the names below means stored-value cards. */
const createActionOpener = (action: number) => () => runAction(action, { modal: true })

export const btnRetailBackClick = () => runAction(ACTION_RETAIL_BACK_BILL_EDIT)
export const btnSaveAddClick = createActionOpener(ACTION_SAVE_ADD)
export const btnCashCouponAddClick = createActionOpener(ACTION_CASH_COUPON_ADD)
export const btnPreferCouponAddClick = createActionOpener(ACTION_PREFER_COUPON_TYPE_ADD)
export const btnSaveRechargeClick = createActionOpener(ACTION_SAVE_RECHARGE)
export const btnSavePasswordClick = createActionOpener(ACTION_SAVE_PASSWORD)
export const btnCardAddClick = createActionOpener(ACTION_CARD_ADD)
export const btnCardAddServiceClick = createActionOpener(ACTION_CARD_ADD_SERVICE)
export const btnCardServiceClick = createActionOpener(ACTION_CARD_SERVICE)
export const btnCardDecServiceClick = createActionOpener(ACTION_CARD_DEC_SERVICE)
export const btnCardChangeClick = createActionOpener(ACTION_CARD_POINT_CHANGE)
