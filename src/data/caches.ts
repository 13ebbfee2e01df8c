import { getCookieKey } from '@/core/appDriver'
import { S2I, error } from '@/core/comDriver'
import {
  CACHE_STATE_EMPTY,
  CACHE_STATE_LOADING,
  KVS_BASICTYPE_ACCOUNT,
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import { lxapp, type LxApp } from '@/core/lxapp'
import { partnerKinds } from '@/trade'
import { BasicCache } from './basicCache'
import { BillCache } from './billCache'

declare module '@/core/lxapp' {
  interface LxApp {
    cache: Record<number, BasicCache | undefined>
    billCache: Record<number, BillCache | undefined>
  }
}

const cacheNames: [id: number, name: string][] = [
  [KVS_BASICTYPE_ASSIGN, '分类'],
  [KVS_BASICTYPE_WARE, '商品信息'],
  [KVS_BASICTYPE_AREA, '地区信息'],
  [KVS_BASICTYPE_STOCK, '仓库信息'],
  [KVS_BASICTYPE_POSITION, '货位信息'],
  [KVS_BASICTYPE_PERSON, '职员信息'],
  [KVS_BASICTYPE_BRANCH, '部门信息'],
  [KVS_BASICTYPE_CLIENT, '往来单位'],
  [KVS_BASICTYPE_ACCOUNT, '会计科目'],
]

/** The types of bills for which users can collect goods in advance, in the order of the menu of bill types. */
export const quickBillTypes = [
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  PLQ_ORDER_BILLTYPE,
]

export function createCaches() {
  lxapp.cache = Object.fromEntries(
    cacheNames.map(([id, name]) => [id, new BasicCache({ id, name })]),
  )
  loadBillCache()
}

const basicCaches = () => Object.values(lxapp.cache ?? {}) as BasicCache[]

/** The key in `lxapp.cache` for a type of records. Customers, suppliers and other partners share one cache. */
export function getCacheName(basictype: unknown) {
  const isPartner = !!partnerKinds[S2I(basictype)]
  return isPartner ? KVS_BASICTYPE_CLIENT : S2I(basictype)
}

export function refreshCache(basictype: unknown, serverflag?: number) {
  void lxapp.cache?.[getCacheName(basictype)]?.refresh(serverflag)
}

export function loadCache(basictype: unknown) {
  void lxapp.cache?.[getCacheName(basictype)]?.load()
}

/** Removes a changed record from its cache, so that it is loaded again when it is next needed. */
export const forgetRecord = (basictype: number, id: unknown) =>
  lxapp.cache?.[getCacheName(basictype)]?.delete(id)

/**
 * Call after the prices or balances of records may have changed on the server. Unlike `forgetRecord`, this keeps the
 * records for display. Pages that need current data reload them with `renew`.
 */
export const markRecordsOutdated = (basictype: number, ids: unknown[]) =>
  lxapp.cache?.[getCacheName(basictype)]?.markOutdated(ids)

export function clearCaches() {
  for (const cache of basicCaches()) cache.clear()
}

/**
 * Updates all caches, one after the other, with the records that have changed since the last load. With `init`, loads
 * all records for the first time.
 */
export async function loadCaches(showMessage = true, init = false) {
  const showProgress = (message: string) => {
    if (showMessage) lxapp.showLoading(message)
  }
  try {
    showProgress('加载基本信息中，请稍后...')
    for (const cache of basicCaches()) {
      showProgress(`加载${cache.param.name}中，请稍后...`)
      const { state } = cache.param
      const isLoading = state === CACHE_STATE_LOADING
      const isAlreadyLoaded = init && state !== CACHE_STATE_EMPTY
      const isDoneByOtherCall = isLoading || isAlreadyLoaded
      if (isDoneByOtherCall) return
      const loading = init ? cache.load() : cache.refresh()
      await loading.catch((failure: Error) => error(failure.message))
    }
  } finally {
    lxapp.hideLoading()
  }
}

export const getBillCache = (billtype: unknown) => lxapp.billCache?.[S2I(billtype)]

/**
 * The goods that each user has collected for the next bills. They stay in memory after a sign-out, because a bill may
 * still be saving then. Once the bill is saved, its goods are removed here.
 */
const billCachesByOwner = new Map<string, LxApp['billCache']>()

const createBillCaches = (owner: string) =>
  Object.fromEntries(quickBillTypes.map((type) => [type, new BillCache(type, owner)]))

/** Loads the goods that the signed-in user has collected for the next bills. If nobody is signed in, there are none. */
export function loadBillCache() {
  const owner = lxapp.isLogin ? getCookieKey() : ''
  const isCached = owner && billCachesByOwner.has(owner)
  if (!isCached) billCachesByOwner.set(owner, createBillCaches(owner))
  lxapp.billCache = billCachesByOwner.get(owner)!
  for (const cache of Object.values(lxapp.billCache)) cache?.load()
}
