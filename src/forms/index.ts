import { S2I } from '@/core/comDriver'
import type { PageParam, PageResult } from '@/core/pages'
import type { PageForm } from '@/framework'
import { AppForm as ForgetForm } from './forget/appForm'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'
import { AppForm as OperatorForm } from './operator/appForm'
import { loadPages, pages } from './pages'
import { AppForm as RegistForm } from './regist/appForm'

/** The application's own forms by page name. */
const forms: Record<string, new (param: PageParam) => PageForm> = {
  forget: ForgetForm,
  login: LoginForm,
  main: MainForm,
  operator: OperatorForm,
  regist: RegistForm,
}

const ownForm = (param: PageParam, name = param.page ?? '') =>
  Object.hasOwn(forms, name) ? new forms[name](param) : undefined

/** Opens a page; one that does not exist opens nothing. The promise settles when the page has gone. */
export async function openPage(param: PageParam): Promise<PageResult> {
  if (param.page === 'webPage')
    return (await import('@/framework/webPageForm')).openWebPage(S2I(param.page_id))
  if (param.dyncMode && !pages) await loadPages()
  const form = param.dyncMode ? pages?.createComponentPage(param) : ownForm(param)
  form?.init().catch(console.error)
  return form?.gone
}
