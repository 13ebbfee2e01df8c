import type { BillKey } from '../billKeys'

/** The fields of every kind of bill. */
export const commonKeys: BillKey[] = ['createtime', 'number', 'memo', 'comment', 'summary']

/** The buttons of every kind of bill except orders and deliveries. */
export const commandKeys: BillKey[] = [
  'actionprint',
  'actionprev',
  'actionnext',
  'actiondraft',
  'actionover',
  'actionunover',
  'actionred',
  'actionaccountdetail',
]
