import type { PageParam, PageResult } from '@/core/pages'
import { createComponentPage, type PageForm } from '@/framework'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'

/** The application's own forms by page name. */
const forms: Record<string, new (param: PageParam) => PageForm> = {
  login: LoginForm,
  main: MainForm,
}

const createForm = (param: PageParam) => {
  const name = param.page ?? ''
  if (param.dyncMode) return createComponentPage(param)
  return Object.hasOwn(forms, name) ? new forms[name](param) : undefined
}

/** Opens a page; one that does not exist opens nothing. The promise settles when the page has gone. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const form = createForm(param)
  form?.init().catch(console.error)
  return form?.gone
}
