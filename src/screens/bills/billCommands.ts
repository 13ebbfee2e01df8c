import {
  btnCheckClick,
  btnDraftClick,
  btnOverClick,
  btnReceiveClick,
  btnSendClick,
  type BaseBill,
} from '@/bill'

/** The buttons that a footer may have, by the keys that show them. */
export const billCommands = {
  actiondraft: { caption: '存为草稿', run: btnDraftClick },
  actionover: { caption: '记账', run: btnOverClick },
  actioncheck: { caption: '审核', run: btnCheckClick },
  actionsend: { caption: '发货', run: btnSendClick },
  actionreceive: { caption: '收货', run: btnReceiveClick },
}

export type Command = keyof typeof billCommands

export const commandsOf = (bill: BaseBill, names: Command[] = ['actiondraft', 'actionover']) =>
  names
    .filter((name) => bill.has(name) && bill.shows(name))
    .map((name) => ({ name, ...billCommands[name] }))
