import type { PageParam, PageResult } from '@/core/pages'
import { isTapStillValid } from '@/core/appDriver'
import { loadFurtherPages, type PageForm } from '@/framework'
import { showError } from '@/framework/dialogs'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'

/** The forms that the client starts with. */
const firstForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['login', LoginForm],
  ['main', MainForm],
])

type CreateForm = (param: PageParam) => PageForm | undefined

/** Makes the form of any other page; nothing for one that does not exist. */
let createOtherForm: CreateForm | undefined
export const registerFormCreator = (create: CreateForm) => void (createOtherForm = create)

/** Opens a page; one that does not exist opens nothing. The promise settles when the page has gone. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const FirstForm = param.dyncMode ? undefined : firstForms.get(param.page)
  if (!FirstForm && !createOtherForm) {
    try {
      if (!(await isTapStillValid(loadFurtherPages()))) return
    } catch (error) {
      return void showError((error as Error).message)
    }
  }
  // Once its code is here a page stands on the stack at once, for whoever taps again.
  const form = FirstForm ? new FirstForm(param) : createOtherForm!(param)
  form?.init().catch(console.error)
  return form?.closed
}
