import type { PageDataReply, PageDataRequest } from '@/server/contract'
import { Refusal } from './refusal'

/** The data sources of pages, by their names in lower case. */
export type DataSources<Caller> = Record<string, (caller: Caller, param: never) => unknown>

/** Asks each component's source for its data. */
export const loadPageData = (
  { components }: PageDataRequest,
  findSource: (source: string) => ((param: never) => unknown) | undefined,
): PageDataReply => ({
  components: Object.fromEntries(
    Object.entries(components).map(([id, { servermethod, ...param }]) => {
      const source = findSource(servermethod.toLowerCase())
      if (!source) throw new Refusal(`服务器没有此数据：${servermethod}`)
      return [id, { servermethod, data: source(param as never) }]
    }),
  ),
})

/** The source of a name, for a caller. */
export const bindSource = <Caller>(sources: DataSources<Caller>, name: string, caller: Caller) =>
  Object.hasOwn(sources, name) ? (param: never) => sources[name](caller, param) : undefined
