import type { PageParam, PageResult } from '@/core/pages'
import { tapCounts } from '@/core/appDriver'
import { loadFurther, type PageForm } from '@/framework'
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
let createForm: CreateForm | undefined
export const registerForms = (create: CreateForm) => void (createForm = create)

/** Opens a page; one that does not exist opens nothing. The promise settles when the page has gone. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const First = param.dyncMode ? undefined : firstForms.get(param.page)
  if (!First && !createForm) {
    try {
      if (!(await tapCounts(loadFurther()))) return
    } catch (error) {
      return void showError((error as Error).message)
    }
  }
  // Once its code is here a page stands on the stack at once, for whoever taps again.
  const form = First ? new First(param) : createForm!(param)
  form?.init().catch(console.error)
  return form?.gone
}
