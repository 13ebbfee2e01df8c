import {
  btnCardClick,
  btnCheckClick,
  btnDraftClick,
  btnOverClick,
  btnReceiveClick,
  btnSendClick,
  save,
  type BaseBill,
  type BillKey,
} from '@/bill'
import { BILL_STATE_DRAFT, BILL_STATE_OVER } from '@/core/constants'

/** The buttons of the bill's footer. Each has the name of the bill key that shows it. */
export const billCommands = {
  actiondraft: { caption: '存为草稿', run: btnDraftClick },
  actionover: { caption: '记账', run: btnOverClick },
  actioncheck: { caption: '审核', run: btnCheckClick },
  actionsend: { caption: '发货', run: btnSendClick },
  actionreceive: { caption: '收货', run: btnReceiveClick },
}

export type Command = keyof typeof billCommands

export const getVisibleCommands = (
  bill: BaseBill,
  names: Command[] = ['actiondraft', 'actionover'],
) =>
  names
    .filter((name) => bill.has(name) && bill.isVisible(name))
    .map((name) => ({ name, ...billCommands[name] }))

/** The events sent by buttons of the page header. With a `key`, an event only runs while the bill allows that key. */
const headerEvents: Record<
  string,
  { key?: BillKey; run: (bill: BaseBill) => unknown } | undefined
> = {
  card: { run: btnCardClick },
  showSave: { key: 'actionover', run: btnOverClick },
  overprint: { key: 'actionover', run: (bill) => save(bill, BILL_STATE_OVER, true) },
  draftprint: { key: 'actiondraft', run: (bill) => save(bill, BILL_STATE_DRAFT, true) },
}

export function runHeaderEvent(bill: BaseBill, name: string) {
  const event = headerEvents[name]
  if (event && (!event.key || bill.canUse(event.key))) void event.run(bill)
}
