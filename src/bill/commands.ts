import { checkLimit, getBillAction, pickFromList } from '@/actions'
import {
  ACTION_BILL_CENTER,
  ACTION_DISPLAY_OTHER_BILL,
  BILL_STATE_CANCEL,
  BILL_STATE_CHECKED,
  BILL_STATE_DRAFT,
  BILL_STATE_FORCEOVER,
  BILL_STATE_OVER,
  BILL_STATE_PRICEED,
  BILL_STATE_RED,
  BILL_STATE_SENDED,
  BILL_STATE_STOCKED,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_WARE,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import { getBillName } from '@/trade'
import { markRecordsOutdated } from '@/data'
import type { Outcome } from '@/framework'
import { showAlert } from '@/framework/dialogs'
import {
  getBillAccountDetail,
  getNextBill,
  kvsaChangeBillState,
  plqCenterOutOver,
  plqCenterOutSend,
} from '@/server'
import type { BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'
import { closeWithOutcome, refreshIfUnconfirmed, reloadOpenerOnClose } from './closing'
import { ruleOf } from './keyRules'
import { openBill } from './open'
import { printAfterSave } from './print'
import { missingInputMessage } from './rows/check'
import { showPricesUpdated } from './rows/edit'
import { saveBillOnce, changeStateOnce } from './saveOnce'

/**
 * Checks and saves the bill, then closes the page. If it cannot be saved, a message is shown and the page stays open.
 */
export async function save(bill: BaseBill, billstate: number, print = false) {
  if (!bill.loaded) return
  await bill.form.finish(async () => {
    if (bill.userMustCheckPrices && billstate !== BILL_STATE_DRAFT) return showPricesUpdated(bill)
    const fault = completeAndCheck(bill, billstate)
    if (fault) return showFault(bill, fault)
    const request = saveBillOnce(bill, billstate)
    const outcome = await refreshIfUnconfirmed(request)
    await closeAfterSave(bill, outcome)
    // Print after the success message, which would otherwise replace the messages about printing.
    if (outcome === 'done') void printAfterSave(bill, billstate, print)
  })
}

/** Shows why the bill cannot be saved, and marks the row or field that has caused this error message. */
function showFault(bill: BaseBill, message: string) {
  const messageOfField = (key: BillKey) => ruleOf(key).check?.(bill.controls[key], bill)
  const rows = [...bill.wares, ...bill.accounts]
  bill.faulty = {
    row: rows.find((row) => missingInputMessage(bill.grid, row) === message),
    key: bill.keys.find((key) => messageOfField(key) === message),
  }
  bill.form.showTip(message)
}

/** Returns an error message if the bill cannot be saved. Updates its totals first, and gives a new bill a summary. */
function completeAndCheck(bill: BaseBill, billstate: number) {
  // The amount in a field that still has the focus is not in the totals yet.
  bill.calcSumTo()
  const { summary } = bill.controls
  if (!bill.billid && !summary.text) summary.text = bill.createSummary()
  return bill.checkData(billstate)
}

/** Marks the customer or supplier and the goods for reloading, because a save can change balances and prices. */
function markPartnerAndGoodsOutdated({ partnerControl, wares }: BaseBill) {
  const wareIds = wares.map(({ ware }) => ware.id)
  markRecordsOutdated(KVS_BASICTYPE_CLIENT, [partnerControl.value?.id])
  markRecordsOutdated(KVS_BASICTYPE_WARE, wareIds)
}

/** Shows the outcome and closes the page after the bill was saved or its state was changed. */
function closeAfterSave(bill: BaseBill, outcome: Outcome<unknown>['outcome']) {
  markPartnerAndGoodsOutdated(bill)
  if (bill.form.isOpen) return closeWithOutcome(bill.form, outcome, '保存成功！')
  // The user has left the page, and another bill may be on the screen. So the message names the saved one, which takes
  // longer to read.
  const name = `${getBillName(bill.billtype)}${bill.controls.number.text}`
  return closeWithOutcome(bill.form, outcome, `${name}保存成功！`, 1.5)
}

export const btnDraftClick = (bill: BaseBill) => save(bill, BILL_STATE_DRAFT)
export const btnCheckClick = (bill: BaseBill) => save(bill, BILL_STATE_CHECKED)

/**
 * Posts the bill: its goods and money are booked. The return bill of an order is already saved, so only its state is
 * changed. All other bills are saved with the new state.
 */
export const btnOverClick = (bill: BaseBill) =>
  bill.billtype === PLQ_BACK_BILLTYPE ? postReturnBill(bill) : save(bill, BILL_STATE_OVER)

/**
 * Changes the state of a saved bill, if `button` can be pressed now. Pass `send` if the server has a separate method
 * for this change.
 */
async function changeState(
  bill: BaseBill,
  button: BillKey,
  billstate: number,
  send = (billid: number): Promise<unknown> => kvsaChangeBillState(billid, billstate),
) {
  if (!bill.billid || !bill.canUse(button)) return
  await bill.form.finish(async () => {
    reloadOpenerOnClose(bill.form)
    const request = changeStateOnce(bill, bill.billid, billstate, send)
    const { outcome } = await refreshIfUnconfirmed(request)
    await closeAfterSave(bill, outcome)
  })
}

/** Posts a bill for goods that a customer returns from an order. */
const postReturnBill = (bill: BaseBill) => changeState(bill, 'actionover', BILL_STATE_OVER)
/** Marks a delivery as sent to the customer. */
export const btnSendClick = (bill: BaseBill) =>
  changeState(bill, 'actionsend', BILL_STATE_SENDED, plqCenterOutSend)
/** Marks a delivery as received by the customer. This also completes it. */
export const btnReceiveClick = (bill: BaseBill) =>
  changeState(bill, 'actionreceive', BILL_STATE_OVER, plqCenterOutOver)
/** Reverses a posted bill: its goods and money are booked back. */
export const btnRedClick = (bill: BaseBill) => changeState(bill, 'actionred', BILL_STATE_RED)
export const btnPriceClick = (bill: BaseBill) =>
  changeState(bill, 'actionprice', BILL_STATE_PRICEED)
export const btnStockClick = (bill: BaseBill) =>
  changeState(bill, 'actionstock', BILL_STATE_STOCKED)
export const btnCancelClick = (bill: BaseBill) =>
  changeState(bill, 'actioncancel', BILL_STATE_CANCEL)
export const btnForceOverClick = (bill: BaseBill) =>
  changeState(bill, 'actionforceover', BILL_STATE_FORCEOVER)

/** Turns an approved or posted bill into a draft again. The user needs a special right for this. */
async function withdrawApproval(bill: BaseBill, button: BillKey) {
  const action = getBillAction(bill.billtype, 'uncheck')
  if (!action || !checkLimit(action)) return
  const isConfirmed = await bill.form.showAsk('是否确认反审核此单据？')
  if (isConfirmed) await changeState(bill, button, BILL_STATE_DRAFT)
}
export const btnUnCheckClick = (bill: BaseBill) => withdrawApproval(bill, 'actionuncheck')
export const btnUnOverClick = (bill: BaseBill) => withdrawApproval(bill, 'actionunover')

/** Shows how a posted bill has changed the accounts. */
export async function btnAccountDetailClick(bill: BaseBill) {
  if (!bill.billid || !bill.canUse('actionaccountdetail')) return
  const postings = await bill.form.read(() => getBillAccountDetail(bill.billid))
  if (!postings) return
  const lines = postings.map(({ name, sumto }) => `\r\n    ${name}:${sumto}`)
  await showAlert(`科目详情：${lines.join('')}`)
}

/** Opens the next or previous bill of the same kind. Bills of other users are skipped if the user may not see them. */
async function openNeighbouringBill(bill: BaseBill, direction: 'prev' | 'next') {
  const isNext = direction === 'next' ? 1 : 0
  const includesOthers = checkLimit(ACTION_DISPLAY_OTHER_BILL, false) ? 1 : 0
  const billid = await getNextBill(bill.billtype, bill.billid, isNext, includesOthers)
  await openBill(bill, billid)
}
export const btnPrevClick = (bill: BaseBill) => openNeighbouringBill(bill, 'prev')
export const btnNextClick = (bill: BaseBill) => openNeighbouringBill(bill, 'next')

/** Opens the bill list to pick a draft. The list returns no bill, so none is opened on this page. */
export async function btnExtractClick(bill: BaseBill) {
  const { billtype } = bill
  const [draft] = await pickFromList(ACTION_BILL_CENTER, { billtype, billstate: BILL_STATE_DRAFT })
  if (draft) await openBill(bill, draft.id)
}

export function btnClearClick(bill: BaseBill) {
  bill.wares = []
  bill.calcSumTo()
}

export const btnCloseClick = (bill: BaseBill) => bill.form.trueClose()
