import { editor } from './bills'
import { customerPages } from './customers'
import type { PageRows } from './description'

/** Pages that no tile or menu leads to. */
export const furtherPages: PageRows = {
  billRecharge: editor('lx-bill-recharge'),
  ...customerPages,
}
