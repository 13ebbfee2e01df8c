import { checkLimitOtherBill, getBillEdit } from '@/actions'
import { lxapp } from '@/core/lxapp'
import { ifSuccessful } from '@/core/pages'
import { hasPage } from '@/framework/componentPage'
import type { BillRow } from '@/server/contract'

/**
 * Opens the editor of a bill, if the user may see this bill. Calls `onChanged` after the user has changed it there.
 * Some kinds of bills can only be opened on a computer; a message then says so.
 */
export function openBill(
  { id, billtype, creatortype, creator_id }: BillRow,
  onChanged: () => void,
) {
  if (!checkLimitOtherBill({ creatortype, creator_id })) return
  const editorPage = lxapp.action[billtype]?.param.m_page ?? ''
  if (!hasPage(editorPage)) {
    lxapp.showTip('请在电脑端查看此单据！')
    return
  }
  void getBillEdit(billtype, id, { callback: ifSuccessful(onChanged) })
}
