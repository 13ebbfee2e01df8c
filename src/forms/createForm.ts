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

/** Pages with a form class of their own. The sign-in and main pages are listed in index.ts. */
const otherForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['forget', ForgetForm],
  ['operator', OperatorForm],
  ['regist', RegistForm],
])

/** Whether staff have opened a link to a customer page. Staff can open these pages only from within the app. */
const isForbiddenLink = ({ isStart: isOpenedByLink, page = '' }: PageParam) =>
  isOpenedByLink && !isCustomerApp() && Object.hasOwn(customerPages, page)

/**
 * Creates the form of any page except the main and sign-in pages. Returns undefined for unknown pages, and if staff
 * open a customer page by link.
 */
export function createForm(param: PageParam) {
  if (isForbiddenLink(param)) return
  const { page, page_id, dyncMode: consistsOfComponents } = param
  if (page === 'webPage') return new WebPageForm(S2I(page_id))
  if (consistsOfComponents) return createComponentPage(param)
  const Form = otherForms.get(page)
  return Form ? new Form(param) : undefined
}
