import { hasDirectPrint } from '@/actions'
import { printBill } from '@/bridges/printBill'
import { S2I } from '@/core/comDriver'
import { BILL_STATE_DRAFT, BILL_STATE_OVER, KVS_BASICTYPE_CLIENT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { BaseBill } from './BaseBill'
import { packagePrint } from './printRecord'

/** Prints the bill as it is on the screen, even if it is not saved yet. */
function printCurrentBill(bill: BaseBill, extraData: object = {}) {
  const createRecord = (mobile: boolean) => ({ ...extraData, ...packagePrint(bill, mobile) })
  return printBill(bill.form, bill.billtype, createRecord)
}

/** Waits until all goods and prices are loaded. Returns a message if some could not be loaded. */
async function waitForGoods({ form }: BaseBill) {
  let fault: string | undefined
  // The user may scan further goods meanwhile.
  do fault = await form.waitForLookups()
  while (form.lookups.running.length)
  return fault
}

/**
 * Prints the bill as soon as all its goods and prices are loaded. If some cannot be loaded, shows a message instead.
 * Further taps until the receipt is sent to the printer print no second one.
 */
export async function btnPrintClick(bill: BaseBill) {
  const { form } = bill
  if (bill.isPrinting) return form.showTip('打印中，请稍后！')
  bill.isPrinting = true
  try {
    const fault = await form.load(() => waitForGoods(bill))
    // After the user has left the page, no more goods are added, so the receipt would be incomplete.
    if (!form.isOpen || !bill.loaded) return
    if (fault) return form.showTip(fault)
    // The amount in a field that still has the focus is not in the totals yet.
    bill.calcSumTo()
    await printCurrentBill(bill)
  } finally {
    bill.isPrinting = false
  }
}

/** Whether the bill may be printed now. If not, shows why: some companies only print posted bills. */
export function checkCanPrint({ billstate, form }: BaseBill) {
  const mustBePosted = !!S2I(lxapp.system?.bill_over_print)
  const isAllowed = !mustBePosted || billstate === BILL_STATE_OVER
  if (!isAllowed) form.showError('单据审核之前不能打印！')
  return isAllowed
}

/**
 * Prints a saved bill if the user has tapped "save and print", or has turned on automatic printing. Drafts have their
 * own setting for this. The page does not wait for the printer.
 */
export async function printAfterSave(bill: BaseBill, billstate: number, isPrintRequested: boolean) {
  const setting = billstate === BILL_STATE_DRAFT ? 'draft_direct_print' : 'check_direct_print'
  const mustPrint = isPrintRequested || hasDirectPrint(setting, bill.billtype)
  if (!mustPrint) return
  await reloadPartner(bill)
  await printCurrentBill(bill, { save_over: true })
}

/** Reloads the customer or supplier, because the save has changed the amounts owed, which receipts can show. */
async function reloadPartner({ partnerControl }: BaseBill) {
  const id = partnerControl.value?.id
  const cache = lxapp.cache[KVS_BASICTYPE_CLIENT]
  if (!id || !cache) return
  await cache.renew([id])
  const hasReloaded = !cache.isOutdated(id)
  if (hasReloaded) partnerControl.value = cache.value(id)
}
