import { dailyTotals, startOfToday, stockTotals, totals } from '../ledger'
import { webPage } from '../customers/pages'
import { receiptTemplate } from '../seed/templates'
import { membershipOf, type Company } from '../world'
import type { CallerMethods } from './caller'

/** Figures that the home tab and the other tabs show. */
export const figures: Record<string, (company: Company) => unknown> = {
  salecenter: (company) => totals(company, 'sale', startOfToday()),
  stockcenter: stockTotals,
  salereport: (company) => dailyTotals(company, 'sale'),
  buyreport: (company) => dailyTotals(company, 'buy'),
  orderreport: (company) =>
    dailyTotals(company, 'order').map(({ cnt, ...day }) => ({ ...day, billcount: cnt })),
}

export const systemMethods: CallerMethods = {
  getParams: ({ company }, names) =>
    Object.fromEntries(
      names
        .filter((name) => Object.hasOwn(figures, name))
        .map((name) => [name, figures[name](company)]),
    ),

  setSystem(caller, { name, value }) {
    membershipOf(caller).settings[name] = value
  },

  getSystem: (caller, { name }) =>
    membershipOf(caller).settings[name] ?? receiptTemplate(name, caller.company.tenant.name) ?? '',

  getWebPage: ({ world, company }, { page_id }) => webPage({ world, company }, page_id),
}
