/*
 * Resolves who sends a request and gathers the methods and page data sources of the customer apps
 * into two groups, with and without sign-in. `visitorOf` yields a caller that has a `client` only
 * if a customer session exists. `getPageData` uses that field to decide whether the caller may
 * load a customer's own data.
 */
import { loadPageData, bindSource, type DataSources } from '../pageData'
import { sessionMethods } from '../methods/session'
import { SignInNeeded } from '../refusal'
import { sessionOf } from '../sessions'
import { companyOf, type LoggedRequest, type World } from '../world'
import { addressMethods } from './addresses'
import type { Customer, CustomerMethods, Visitor, VisitorMethods } from './caller'
import { billMethods, billSources } from './bills'
import { cardMethods, cardSources, walletSources } from './cards'
import { couponMethods, couponSources, couponVisitorMethods } from './coupons'
import { followMethods, followSources } from './follows'
import { goodsMethods, goodsSources } from './goods'
import { orderMethods, orderSources } from './orders'
import { webPage } from './pages'
import { paymentMethods } from './payments'

/**
 * The customer who sends a request or, without a sign-in, the visitor. A visitor's request has to name the
 * company.
 */
export function visitorOf(world: World, body: LoggedRequest['body']): Visitor | Customer {
  // A session of any other kind is ignored, so such a caller is treated as a visitor and must name
  // the company.
  const session = sessionOf(world, body)
  if (session?.kind === 'customer') return { world, ...session }
  const { tenant_app_id } = (body.data ?? {}) as { tenant_app_id?: number }
  const company = companyOf(world, Number(tenant_app_id))
  if (!company) throw new SignInNeeded()
  return { world, company }
}

const visitorSources: DataSources<Visitor> = { ...goodsSources, ...couponSources, ...walletSources }

/**
 * Each name listed here requires a sign-in in `getPageData`. A source that reads `client` belongs
 * here, not in `visitorSources`.
 */
const customerSources: DataSources<Customer> = {
  ...followSources,
  ...orderSources,
  ...billSources,
  ...cardSources,
}

/** Methods of the customer apps that need no sign-in. */
export const visitorMethods: VisitorMethods = {
  ...couponVisitorMethods,
  ...goodsMethods,
  getPageData: (caller, request) =>
    loadPageData(request, (name) => {
      // `Object.hasOwn` skips inherited names such as `toString`. Names unknown here go to the
      // visitor sources.
      if (!Object.hasOwn(customerSources, name)) return bindSource(visitorSources, name, caller)
      if (!caller.client) throw new SignInNeeded()
      return bindSource(customerSources, name, caller as Customer)
    }),
}

/** Methods of the customer apps for signed-in customers. */
export const customerMethods: CustomerMethods = {
  ...sessionMethods,
  ...followMethods,
  ...addressMethods,
  ...orderMethods,
  ...couponMethods,
  ...cardMethods,
  ...paymentMethods,
  ...billMethods,
  getWebPage: (customer, { page_id }) => webPage(customer, page_id),
}
