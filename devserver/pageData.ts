import type { PageDataReply, PageDataRequest } from '@/server/contract'
import { Refusal } from './refusal'

/** The functions that return the data of page components, by the source's name in lower case. */
export type DataSources<Caller> = Record<string, (caller: Caller, param: never) => unknown>

/** Collects the data of all components of a page, each from the source that it names. */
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

/** The source with this name, bound to the caller. Undefined if there is none. */
export const bindSource = <Caller>(sources: DataSources<Caller>, name: string, caller: Caller) =>
  Object.hasOwn(sources, name) ? (param: never) => sources[name](caller, param) : undefined
