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

/** Pages whose forms have a class of their own. Most other pages only consist of components. */
const otherForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['forget', ForgetForm],
  ['operator', OperatorForm],
  ['regist', RegistForm],
])

/** Whether staff have opened a link to a page for customers. For staff, only other pages can open these pages. */
const isLinkToCustomerPage = ({ isStart: isOpenedByLink, page = '' }: PageParam) =>
  isOpenedByLink && !isCustomerApp() && Object.hasOwn(customerPages, page)

/**
 * Creates the form of any page except the main and sign-in pages. Returns undefined if the page does not exist or the
 * link may not open it.
 */
export function createForm(param: PageParam) {
  if (isLinkToCustomerPage(param)) return
  const { page, page_id, dyncMode: consistsOfComponents } = param
  if (page === 'webPage') return new WebPageForm(S2I(page_id))
  if (consistsOfComponents) return createComponentPage(param)
  const Form = otherForms.get(page)
  return Form ? new Form(param) : undefined
}
