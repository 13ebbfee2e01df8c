import { checkLimitOtherBill, getBillEdit } from '@/actions'
import { lxapp } from '@/core/lxapp'
import { ifSuccessful } from '@/core/pages'
import { hasPage } from '@/framework/componentPage'
import type { BillRow } from '@/server/contract'

/** Opens a listed bill in its editor, if the user may see it. Calls `onChanged` after the bill was changed there. */
export function openBill(
  { id, billtype, creatortype, creator_id }: BillRow,
  onChanged: () => void,
) {
  if (!checkLimitOtherBill({ creatortype, creator_id })) return
  const editorPage = lxapp.action[billtype]?.param.m_page ?? ''
  if (!hasPage(editorPage)) return lxapp.showTip('请在电脑端查看此单据！')
  void getBillEdit(billtype, id, { callback: ifSuccessful(onChanged) })
}
