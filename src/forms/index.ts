import type { PageParam, PageResult } from '@/core/pages'
import { isTapStillValid } from '@/core/appDriver'
import { loadFurtherPages, type PageForm } from '@/framework'
import { showError } from '@/framework/dialogs'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'

/** The forms in the first download. */
const firstForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['login', LoginForm],
  ['main', MainForm],
])

type CreateForm = (param: PageParam) => PageForm | undefined

/** Creates the form of any other page. Registered when the rest of the client has loaded. */
let createOtherForm: CreateForm | undefined
export const registerFormCreator = (create: CreateForm) => void (createOtherForm = create)

/** Waits for the rest of the client. Returns false if loading failed or the user has done something else meanwhile. */
async function waitForOtherForms() {
  try {
    return await isTapStillValid(loadFurtherPages())
  } catch (error) {
    showError((error as Error).message)
    return false
  }
}

/** Opens a page and resolves with the page's result when it has closed. An unknown page opens nothing. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const FirstForm = param.dyncMode ? undefined : firstForms.get(param.page)
  if (!FirstForm && !createOtherForm && !(await waitForOtherForms())) return
  // Once the code is loaded, nothing above waits. The page opens at once, so that a second tap cannot open it twice.
  const form = FirstForm ? new FirstForm(param) : createOtherForm!(param)
  form?.init().catch(console.error)
  return form?.closed
}
