import type { PageParam } from '@/core/pages'
import type { PageForm } from '@/framework'
import { AppForm as ForgetForm } from './forget/appForm'
import { AppForm as OperatorForm } from './operator/appForm'
import { AppForm as RegistForm } from './regist/appForm'

export { createComponentPage } from '@/framework/componentPage'
export { openWebPage } from '@/framework/webPageForm'

/** The application's own forms that nobody needs at once. */
export const forms: Record<string, new (param: PageParam) => PageForm> = {
  forget: ForgetForm,
  operator: OperatorForm,
  regist: RegistForm,
}
