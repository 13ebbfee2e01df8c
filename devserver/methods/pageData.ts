/*
 * Answers getPageData by connecting source names with the functions that deliver their data. The
 * sources of the other modules are merged into one table, and loadPageData receives a function
 * that binds a named source to the caller.
 */
import { loadPageData, bindSource, type DataSources } from '../pageData'
import { basicList, partnerContacts } from './basic'
import { basicEdit } from './basicEdit'
import { billList } from './billList'
import type { Caller, CallerMethods } from './caller'
import { checkSources } from './checks'
import { figureSources } from './figures'
import { goodsSources } from './goods'
import { dashboardFigures } from './system'

/**
 * The order matters if names collide: a later entry replaces an earlier one.
 */
const sources: DataSources<Caller> = {
  basiclist: basicList,
  basicedit: basicEdit,
  billlist: billList,
  clientlinker: partnerContacts,
  // The client requests this source, but does not use its data.
  orderpayaction: () => ({}),
  ...goodsSources,
  ...checkSources,
  ...figureSources,
  // The dashboard functions take a company, so these two unwrap it from the caller.
  stockcenter: ({ company }) => dashboardFigures.stockcenter(company),
  salecenter: ({ company }) => dashboardFigures.salecenter(company),
}

export const pageDataMethods: CallerMethods = {
  getPageData: (caller, request) =>
    loadPageData(request, (name) => bindSource(sources, name, caller)),
}
