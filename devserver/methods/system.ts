/*
 * Delivers dashboard figures by name and keeps the settings of staff. The figures are computed
 * from the ledger at each request, so nothing here has to be refreshed after a bill changes.
 * Settings are written to and read from the membership of the caller, not the company.
 */
import { dailyTurnover, startOfToday, stockTotals, turnoverSince } from '../ledger'
import { webPage } from '../customers/pages'
import { receiptTemplate } from '../seed/templates'
import { membershipOf, type Company } from '../world'
import type { CallerMethods } from './caller'

/** The figures on the home page and on other tabs, by name. */
export const dashboardFigures: Record<string, (company: Company) => unknown> = {
  salecenter: (company) => turnoverSince(company, 'sale', startOfToday()),
  stockcenter: stockTotals,
  salereport: (company) => dailyTurnover(company, 'sale'),
  buyreport: (company) => dailyTurnover(company, 'buy'),
  // Renames `cnt` to `billcount` and keeps the other fields of each day.
  orderreport: (company) =>
    dailyTurnover(company, 'order').map(({ cnt, ...day }) => ({ ...day, billcount: cnt })),
}

export const systemMethods: CallerMethods = {
  // Unknown names are left out of the result instead of failing; `hasOwn` also keeps out inherited
  // ones such as "toString".
  getParams: ({ company }, names) =>
    Object.fromEntries(
      names
        .filter((name) => Object.hasOwn(dashboardFigures, name))
        .map((name) => [name, dashboardFigures[name](company)]),
    ),

  setSystem(caller, { name, value }) {
    membershipOf(caller).settings[name] = value
  },

  // Falls back only on null or undefined, so a stored 0 is returned as it is.
  getSystem: (caller, { name }) =>
    membershipOf(caller).settings[name] ?? receiptTemplate(name, caller.company.tenant.name) ?? '',

  getWebPage: ({ world, company }, { page_id }) => webPage({ world, company }, page_id),
}
