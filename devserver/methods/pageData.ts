import { answerPage, sourceIn, type Sources } from '../pageData'
import { basicList, contacts } from './basic'
import { basicEdit } from './basicEdit'
import { billList } from './billList'
import type { Caller, CallerMethods } from './caller'
import { checkSources } from './checks'
import { figureSources } from './figures'
import { goodsSources } from './goods'
import { figures } from './system'

const sources: Sources<Caller> = {
  basiclist: basicList,
  basicedit: basicEdit,
  billlist: billList,
  clientlinker: contacts,
  // Nothing reads it.
  orderpayaction: () => ({}),
  ...goodsSources,
  ...checkSources,
  ...figureSources,
  stockcenter: ({ company }) => figures.stockcenter(company),
  salecenter: ({ company }) => figures.salecenter(company),
}

export const pageDataMethods: CallerMethods = {
  getPageData: (caller, request) => answerPage(request, (name) => sourceIn(sources, name, caller)),
}
