import { editor } from './bills'
import { customerPages } from './customers'
import type { PageRows } from './description'

/** The customers' pages, and a bill that only the list of bills opens. */
export const furtherPages: PageRows = {
  billRecharge: editor('lx-bill-recharge'),
  ...customerPages,
}
