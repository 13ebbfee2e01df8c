import { createID } from '@/core/comDriver'
import { CACHE_STATE_EMPTY } from '@/core/constants'

export interface CacheParam<Cached> {
  /** Identifies the type of the cached records: a `KVS_BASICTYPE_…` constant. */
  id: number
  state: number
  datas: Map<string, Cached>
  channels: Map<string, Listener>
}

type Listener = (name: string, param?: { id: unknown }) => void

/** Caches records by id and notifies listeners of every change. */
export class BaseCache<Cached, P extends CacheParam<Cached> = CacheParam<Cached>> {
  param: P

  constructor(param: Partial<P> = {}) {
    const defaults = { id: 0, state: CACHE_STATE_EMPTY, datas: new Map(), channels: new Map() }
    this.param = { ...defaults, ...this.getDefaultParam(), ...param } as P
  }

  getDefaultParam(): Partial<P> {
    return {}
  }

  get datas() {
    return this.param.datas
  }

  /** Returns the cached record. A second argument, even `undefined`, first replaces the record. */
  value(id: unknown, ...newRecord: [Cached?]): Cached | undefined {
    const isNewRecordPassed = newRecord.length > 0
    if (isNewRecordPassed) this.storeRecord(id, newRecord[0] as Cached)
    return this.datas.get(String(id))
  }

  storeRecord(id: unknown, record: Cached) {
    this.datas.set(String(id), record)
    this.notice('change', { id })
  }

  delete(id: unknown) {
    this.datas.delete(String(id))
    this.notice('delete', { id })
  }

  clear() {
    this.param.state = CACHE_STATE_EMPTY
    this.datas.clear()
    this.notice('clear')
  }

  subscribe(listener: Listener): string {
    const id = createID('CC')
    this.param.channels.set(id, listener)
    return id
  }

  unSubscribe(id: string) {
    this.param.channels.delete(id)
  }

  /** Notifies all listeners. `name` tells what has happened, e.g. 'change'. */
  notice(name: string, param?: { id: unknown }) {
    for (const listener of [...this.param.channels.values()]) {
      try {
        listener(name, param)
      } catch {
        // A failing listener must not keep the others from being notified.
      }
    }
  }
}
