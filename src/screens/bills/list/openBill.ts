import { checkLimitOtherBill, getBillEdit } from '@/actions'
import { lxapp } from '@/core/lxapp'
import { ifSuccessful } from '@/core/pages'
import { hasPage } from '@/framework/componentPage'
import type { BillRow } from '@/server/contract'

/**
 * Opens a bill in its editor, if the user may see this bill. Calls `onChanged` after the user has changed the bill. For
 * bills that can only be opened on a computer, shows a message instead.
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
