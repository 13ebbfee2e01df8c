import { editor } from './bills'
import { customerPages } from './customers'
import type { PageRow } from './description'

/** Pages that no tile or menu leads to. */
export const furtherPages: Record<string, PageRow> = {
  billRecharge: editor('lx-bill-recharge'),
  ...customerPages,
}
