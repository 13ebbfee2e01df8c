import { Refusal } from '../refusal'
import type { Caller, CallerMethods } from './index'

type Source = (caller: Caller, param: Record<string, unknown>) => unknown

/** The data sources of pages, by their names in lower case. */
const sources: Record<string, Source> = {}

export const pageDataMethods: CallerMethods = {
  getPageData: (caller, { components }) => ({
    components: Object.fromEntries(
      Object.entries(components).map(([id, { servermethod, ...param }]) => {
        const source = sources[servermethod.toLowerCase()]
        if (!source) throw new Refusal(`服务器没有此数据：${servermethod}`)
        return [id, { servermethod, data: source(caller, param) }]
      }),
    ),
  }),
}
