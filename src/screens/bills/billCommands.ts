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

/** The buttons in the footer of a bill, by their names in the bill. The bill decides which of them are visible. */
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

const saveAndPrint = (bill: BaseBill, billstate: number) => save(bill, billstate, true)

/**
 * What the bill does on events of the page header, by event name. At present, the header has no buttons for them. An
 * event with `shortcutFor` only works while the bill allows the button of this name.
 */
const headerEvents: Record<
  string,
  { shortcutFor?: BillKey; run: (bill: BaseBill) => unknown } | undefined
> = {
  card: { run: btnCardClick },
  showSave: { shortcutFor: 'actionover', run: btnOverClick },
  overprint: { shortcutFor: 'actionover', run: (bill) => saveAndPrint(bill, BILL_STATE_OVER) },
  draftprint: { shortcutFor: 'actiondraft', run: (bill) => saveAndPrint(bill, BILL_STATE_DRAFT) },
}

export function runHeaderEvent(bill: BaseBill, name: string) {
  const event = headerEvents[name]
  if (!event) return
  const isAllowed = !event.shortcutFor || bill.canUse(event.shortcutFor)
  if (isAllowed) void event.run(bill)
}
