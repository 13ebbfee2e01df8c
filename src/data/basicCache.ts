import { forEachConcurrently } from '@/core/concurrency'
import { S2I, S2S, copy, error } from '@/core/comDriver'
import {
  BASIC_LIST_UPDATE,
  CACHE_STATE_LOADED,
  CACHE_STATE_LOADING,
  FILL_BASIC_CONFIG,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_WARE,
  SEARCH_BY_ID,
} from '@/core/constants'
import { withTimeout } from '@/core/platform/timeout'
import { partnerKinds } from '@/trade'
import { getBasicList, searchBasic } from '@/server'
import type { Basic } from '@/server/contract'
import { BaseCache, type CacheParam } from './baseCache'

/** A cached record. If `simplemode` is set, it was loaded as part of a list and lacks some fields. */
type CachedRecord = Basic & { simplemode?: number; value?: string }

interface BasicCacheParam extends CacheParam<CachedRecord> {
  name: string
  /**
   * `refresh` loads the records with a higher `updateflag` than this. An `updateflag` is a version number: the server
   * gives a record a new, higher one each time the record is saved.
   */
  updateflag: number
  subtype?: number
}

/** With this `updateflag`, `refresh` loads all records. */
const NOTHING_LOADED = -1
const PAGE_SIZE = 200

const searchFields = ['name', 'code', 'pinyin']
const wareSearchFields = [
  ...searchFields,
  'standard',
  'waretype',
  'area',
  'manufacturer',
  'keyword',
  'barcode',
]

/** `renew` reloads records that were loaded longer ago than this (ms). */
const MAX_AGE = 5 * 60_000

/** Caches the basic records of one type (e.g. goods or stores), and loads each record when it is first needed. */
export class BasicCache extends BaseCache<CachedRecord, BasicCacheParam> {
  /** When each record was last loaded by its id. A cached record without an entry counts as outdated. */
  _loadedAt = new Map<string, number>()
  _pendingLoads = new Map<string, Promise<CachedRecord | undefined>>()

  getDefaultParam(): Partial<BasicCacheParam> {
    return { updateflag: NOTHING_LOADED }
  }

  /**
   * Returns a copy of a record. Loads the record first if it is not cached. With `fullmode`, also loads it if the
   * cached record lacks some fields. A record that does not exist is returned as an empty object.
   */
  async getData(id: unknown, fullmode = false): Promise<Partial<CachedRecord>> {
    const cached = this.value(id)
    const isComplete = !cached?.simplemode
    if (cached && (isComplete || !fullmode)) return copy(cached)
    const loaded = await this._loadRecord(id)
    return copy(loaded ?? cached ?? {})
  }

  setData(id: unknown, record: CachedRecord) {
    this._loadedAt.set(String(id), Date.now())
    this.storeRecord(id, record)
  }

  /** Loads a record from the server. Simultaneous calls share one request. */
  _loadRecord(id: unknown): Promise<CachedRecord | undefined> {
    const key = String(id)
    const pending = this._pendingLoads.get(key)
    if (pending) return pending

    const loading: Promise<CachedRecord | undefined> = this._requestRecord(id)
      .then((record) => {
        if (record && this._isPending(key, loading)) this.setData(id, record)
        return record
      })
      .finally(() => {
        if (this._isPending(key, loading)) this._pendingLoads.delete(key)
      })
    this._pendingLoads.set(key, loading)
    return loading
  }

  /** Whether the response may be cached. `markOutdated` and `clear` remove requests that may return old data. */
  _isPending(key: string, loading: Promise<CachedRecord | undefined>) {
    return this._pendingLoads.get(key) === loading
  }

  async _requestRecord(id: unknown): Promise<CachedRecord | undefined> {
    const found = await searchBasic(this.param.id, SEARCH_BY_ID, id as number)
    const record = found?.basic as CachedRecord | undefined
    return record?.id ? record : undefined
  }

  /**
   * Reloads those of the given records that were loaded more than five minutes ago. If the server is slow, the caller
   * goes on with the cached records after a few seconds.
   */
  async renew(ids: unknown[]) {
    const isOld = (id: unknown) => {
      const loadedAt = this._loadedAt.get(String(id)) ?? 0
      // If the phone's clock was set back, `loadedAt` is in the future. Such a record counts as old, too.
      return Math.abs(Date.now() - loadedAt) > MAX_AGE
    }
    const reload = (id: unknown) => this._loadRecord(id).catch(() => undefined)
    await withTimeout(forEachConcurrently(ids.filter(isOld), reload))
  }

  /**
   * Marks changed records, so that `renew` reloads them. Requests that are already running may still return the old
   * data, so their responses are not cached.
   */
  markOutdated(ids: unknown[]) {
    for (const key of ids.map(String)) {
      this._loadedAt.delete(key)
      this._pendingLoads.delete(key)
    }
  }

  /** False if the record was loaded by its id and has not been marked as outdated since then. */
  isOutdated(id: unknown) {
    return !this._loadedAt.has(String(id))
  }

  delete(id: unknown) {
    // Otherwise a running request could store the deleted record again.
    this.markOutdated([id])
    super.delete(id)
  }

  /**
   * The cached records that contain a text. Customers, suppliers and shops share one cache. There, `basictype` limits
   * the search to one of these groups.
   */
  search(text: string, options: { maxlength?: number; basictype?: number } = {}): CachedRecord[] {
    const sought = text.toLowerCase()
    if (!sought) return []
    const fields = this.param.id === KVS_BASICTYPE_WARE ? wareSearchFields : searchFields
    const containsText = (record: CachedRecord) =>
      fields.some((field) => S2S(record[field]).toLowerCase().includes(sought))

    const found: CachedRecord[] = []
    for (const record of this.datas.values()) {
      if (record.deleted || record.isstop) continue
      // `value` is the text to show in a list of results.
      record.value = record.name
      if (this._isOfType(record, options.basictype) && containsText(record)) found.push(record)
      if (found.length === (options.maxlength || 64)) break
    }
    return found
  }

  /** Whether a record has this type. Only customers, suppliers and shops need a check, as they share one cache. */
  _isOfType(record: CachedRecord, basictype = 0) {
    const isPartnerCache = this.param.id === KVS_BASICTYPE_CLIENT
    const wantedClientTypes = isPartnerCache && partnerKinds[basictype]
    return !wantedClientTypes || wantedClientTypes.includes(S2I(record.clienttype))
  }

  clear() {
    this.param.updateflag = NOTHING_LOADED
    this._pendingLoads.clear()
    super.clear()
  }

  /**
   * Loads the records that have changed since the last load. Callers that know the highest `updateflag` on the server
   * pass it as `serverflag`. Then no request is sent if nothing has changed.
   */
  async refresh(serverflag: number | null = null) {
    const { param } = this
    const isUpToDate = serverflag !== null && param.updateflag >= serverflag
    if (isUpToDate) return
    param.state = CACHE_STATE_LOADING
    try {
      const highestLoaded = await this._loadChangedSince(param.updateflag)
      // Also remembers `serverflag`. Otherwise the next call with the same value could send this request again.
      param.updateflag = Math.max(highestLoaded, serverflag ?? highestLoaded)
    } catch (failure) {
      error((failure as Error).message)
    } finally {
      // Also after a failure: the loaded records stay usable, and the next call tries again.
      param.state = CACHE_STATE_LOADED
      this.notice('refresh')
    }
  }

  /**
   * Loads the records with a higher `updateflag` than the given one. Returns the highest `updateflag` found; if nothing
   * has changed, the given one.
   */
  async _loadChangedSince(updateflag: number): Promise<number> {
    const { id, subtype } = this.param
    const filter = { mode: FILL_BASIC_CONFIG, subtype, updateflag, pagesize: PAGE_SIZE }
    let highestFlag = updateflag
    let pageCount = 1
    for (let pageid = 0; pageid < pageCount; pageid++) {
      const { detail, foot } = await getBasicList(id, BASIC_LIST_UPDATE, { ...filter, pageid })
      for (const record of detail) {
        if (record.id) this.storeRecord(record.id, { ...record, simplemode: 1 })
        highestFlag = Math.max(highestFlag, S2I(record.updateflag))
      }
      pageCount = S2I(foot?.totalpage)
    }
    return highestFlag
  }

  async load() {
    this.notice('load')
    this.clear()
    await this.refresh()
  }
}
