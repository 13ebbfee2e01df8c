import type { BasicListParam } from '@/server/contract'
import { Refusal } from '../refusal'
import { basicList } from './basic'
import type { Caller, CallerMethods } from './caller'
import { figures } from './system'

type Source = (caller: Caller, param: Record<string, unknown>) => unknown

/** The data sources of pages, by their names in lower case. */
const sources: Record<string, Source> = {
  basiclist: (caller, param) => basicList(caller, param as unknown as BasicListParam),
  stockcenter: ({ company }) => figures.stockcenter(company),
  salecenter: ({ company }) => figures.salecenter(company),
}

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
