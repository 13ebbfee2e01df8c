import { Refusal } from '../refusal'
import { basicList, contacts } from './basic'
import { basicEdit } from './basicEdit'
import { billList } from './billList'
import type { Caller, CallerMethods } from './caller'
import { checkSources } from './checks'
import { figureSources } from './figures'
import { goodsSources } from './goods'
import { figures } from './system'

type Source = (caller: Caller, param: unknown) => unknown

/** The data sources of pages, by their names in lower case. */
const sources = {
  basiclist: basicList,
  basicedit: basicEdit,
  billlist: billList,
  clientlinker: contacts,
  // Nothing reads it.
  orderpayaction: () => ({}),
  ...goodsSources,
  ...checkSources,
  ...figureSources,
  stockcenter: ({ company }: Caller) => figures.stockcenter(company),
  salecenter: ({ company }: Caller) => figures.salecenter(company),
} as Record<string, Source>

export const pageDataMethods: CallerMethods = {
  getPageData: (caller, { components }) => ({
    components: Object.fromEntries(
      Object.entries(components).map(([id, { servermethod, ...param }]) => {
        const name = servermethod.toLowerCase()
        const source = Object.hasOwn(sources, name) && sources[name]
        if (!source) throw new Refusal(`服务器没有此数据：${servermethod}`)
        return [id, { servermethod, data: source(caller, param) }]
      }),
    ),
  }),
}
