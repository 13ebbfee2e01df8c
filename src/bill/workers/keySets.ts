import type { BillKey } from '../billKeys'

/** Every bill begins with these. */
export const common: BillKey[] = ['createtime', 'number', 'memo', 'comment', 'summary']

/** The commands of the bills that are posted. */
export const commands: BillKey[] = [
  'actionprint',
  'actionprev',
  'actionnext',
  'actiondraft',
  'actionover',
  'actionunover',
  'actionred',
  'actionaccountdetail',
]
