import { isCustomerApp } from '@/core/appDriver'
import { S2I } from '@/core/comDriver'
import type { PageParam } from '@/core/pages'
import type { PageForm } from '@/framework'
import { createComponentPage } from '@/framework/componentPage'
import { customerPages } from '@/framework/pageTable/customers'
import { WebPageForm } from '@/framework/webPageForm'
import { AppForm as ForgetForm } from './forget/appForm'
import { AppForm as OperatorForm } from './operator/appForm'
import { AppForm as RegistForm } from './regist/appForm'

/** Forms that are loaded later than the start page, together with all other pages. */
const otherForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['forget', ForgetForm],
  ['operator', OperatorForm],
  ['regist', RegistForm],
])

/** Whether a link would open a page for customers in the staff's client. Such a link must not work. */
const isCustomerPageForStaff = ({ isStart, page = '' }: PageParam) =>
  isStart && !isCustomerApp() && Object.hasOwn(customerPages, page)

/** Creates the form of any page except the main and sign-in pages. Returns undefined if the page does not exist. */
export function createForm(param: PageParam) {
  if (isCustomerPageForStaff(param)) return
  if (param.page === 'webPage') return new WebPageForm(S2I(param.page_id))
  if (param.dyncMode) return createComponentPage(param)
  const Form = otherForms.get(param.page)
  return Form ? new Form(param) : undefined
}
