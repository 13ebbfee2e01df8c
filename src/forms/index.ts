import { S2I } from '@/core/comDriver'
import type { PageParam, PageResult } from '@/core/pages'
import { PAGE_FAILED, type PageForm } from '@/framework'
import { showError } from '@/framework/dialogs'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'
import { loadPages, pages } from './pages'

type Forms = Record<string, new (param: PageParam) => PageForm>

/** The forms that the client starts with. */
const firstForms: Forms = { login: LoginForm, main: MainForm }

const formIn = (forms: Forms, param: PageParam, name = param.page ?? '') =>
  Object.hasOwn(forms, name) ? new forms[name](param) : undefined

/** Opens a page; one that does not exist opens nothing. The promise settles when the page has gone. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const first = param.dyncMode ? undefined : formIn(firstForms, param)
  try {
    // A page whose code is here stands on the stack at once, for whoever taps again.
    if (!first && !pages) await loadPages()
  } catch {
    return void showError(PAGE_FAILED)
  }
  if (param.page === 'webPage') return pages!.openWebPage(S2I(param.page_id))
  const form =
    first ?? (param.dyncMode ? pages?.createComponentPage(param) : formIn(pages!.forms, param))
  form?.init().catch(console.error)
  return form?.gone
}
