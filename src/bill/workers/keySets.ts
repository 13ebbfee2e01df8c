import type { BillKey } from '../billKeys'

/** The fields that all bills have. */
export const commonKeys: BillKey[] = ['createtime', 'number', 'memo', 'comment', 'summary']

/** The buttons that all bills except orders and deliveries have. */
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
