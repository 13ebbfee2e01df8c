import type { BillKey } from '../billKeys'

/** Every bill begins with these. */
export const commonKeys: BillKey[] = ['createtime', 'number', 'memo', 'comment', 'summary']

/** The commands of the bills that are posted. */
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
