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
import { calcPromoteData, changeGridWare } from './rows/edit'
import { isGift, type GoodsRow } from './rows/row'

/** Applies a member card to the bill. If the field for the card number is empty, the user is asked for the number. */
export async function btnCardClick(bill: BaseBill) {
  const { form, controls } = bill
  if (!bill.editable) return form.showTip('单据状态错误！')
  if (!bill.has('actioncard')) return
  const typedCardNo = controls.inputcardno.text
  controls.inputcardno.text = ''
  const cardNo = typedCardNo || (await form.showInput('请输入').catch(() => ''))
  await loadCardData(bill, cardNo)
}

/**
 * Finds the active member card with this number and applies it to the bill. Shows a message if no card or several cards
 * are found.
 */
export async function loadCardData(bill: BaseBill, cardNo: string) {
  if (!cardNo) return
  const onlyActive = 1
  const findCards = () => getCardData(cardNo, null, null, onlyActive)
  const cards = await bill.form.read(findCards, PLEASE_WAIT)
  if (!cards) return
  if (!cards.length) return bill.form.showTip('没有找到相关会员卡信息！')
  if (cards.length > 1) return bill.form.showTip('刷卡失败，搜索到多个会员卡信息！')
  await showCardData(bill, cards[0])
}

/** Sets or removes the member card of the bill. Then updates the prices, because they can depend on the card. */
export async function showCardData(bill: BaseBill, card?: BillCard) {
  bill.card = card
  bill.controls.cardname.text = S2S(card?.name)
  const soldRows = bill.wares.filter((row) => !isGift(row))
  for (const row of soldRows) await updatePrice(bill, row)
  if (soldRows.length) await calcPromoteData(bill)
}

/** Updates the price of a row as after a change of its unit, but does not apply promotions. */
const updatePrice = (bill: BaseBill, row: GoodsRow) =>
  changeGridWare(bill, row, 'wareunit', { calcPromote: false })

const createActionOpener = (action: number) => () => runAction(action, { modal: true })

// In these names, "Save" means a stored-value card.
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
