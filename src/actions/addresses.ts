import {
  APP_CARD_C_M,
  APP_KVS_B_W,
  APP_KVS_ZRN_B_W,
  APP_TEN_B_W,
  APP_TVK_B_W,
  APP_ZRN_B_W,
  APP_ZRN_C_M,
  URL_TYPE_CARD_HOME,
  URL_TYPE_CARD_REGIST,
  URL_TYPE_FORGET,
  URL_TYPE_INDEX,
  URL_TYPE_LOGIN,
  URL_TYPE_REGIST,
  URL_TYPE_ZRN_HOME,
  URL_TYPE_ZRN_REGIST,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { ClientLinker } from '@/core/session'
import { OTHER_CLIENTS } from '@/core/settings'

/** Returns the delivery address that is preselected for orders: the main address, or else the first one. */
export const getDefaultAddress = (linkers = lxapp.operator?.linker ?? []): Partial<ClientLinker> =>
  linkers.find(({ ismain }) => ismain) ?? linkers[0] ?? {}

/**
 * The URL with which customers of the company open this web app. Users share this URL, so it must not contain any other
 * parameters of the current one: these can be secret.
 */
const urlForCustomers = (app_id: number) =>
  `${location.origin}${location.pathname}?app_id=${app_id}&tenant_app_id=${lxapp.tenant_app?.id ?? ''}`

const { web, center } = OTHER_CLIENTS

const staffPageUrls = (app_id: number): Record<number, string | undefined> => ({
  [URL_TYPE_INDEX]: `${web}index/index.html?app_id=${app_id}`,
  [URL_TYPE_LOGIN]: `${web}login/login.html?app_id=${app_id}`,
  [URL_TYPE_REGIST]: `${center}login/registe.html?app_id=${app_id}`,
  [URL_TYPE_FORGET]: `${center}login/forget.html?app_id=${app_id}`,
})

const companyCenterUrls: Record<number, string | undefined> = {
  [URL_TYPE_INDEX]: `${center}market/market.html`,
  [URL_TYPE_LOGIN]: `${center}login/login.html`,
  [URL_TYPE_REGIST]: `${center}login/registe.html`,
  [URL_TYPE_FORGET]: `${center}login/forget.html`,
}

/**
 * Returns the URL of a page in another web app of the same service. `app_id` tells which app, and `url_type` which page.
 * Customers have a web app of their own if `OTHER_CLIENTS` contains its URL. If not, they use this one, and its URL is
 * returned.
 */
export function getUrl(app_id: number, url_type: number): string | undefined {
  const { order, card } = OTHER_CLIENTS
  const companyQuery = `?tenant_app_id=${lxapp.tenant_app?.id ?? ''}`
  switch (app_id) {
    case APP_TVK_B_W:
    case APP_ZRN_B_W:
    case APP_KVS_B_W:
    case APP_KVS_ZRN_B_W:
      return staffPageUrls(app_id)[url_type] ?? ''
    case APP_TEN_B_W:
      return companyCenterUrls[url_type]
    case APP_ZRN_C_M:
      if (!order) return urlForCustomers(app_id)
      return {
        [URL_TYPE_ZRN_REGIST]: `${order}${companyQuery}&page=regist`,
        [URL_TYPE_ZRN_HOME]: order + companyQuery,
      }[url_type]
    case APP_CARD_C_M:
      if (!card) return urlForCustomers(app_id)
      return {
        [URL_TYPE_CARD_REGIST]: `${card}${companyQuery}&page=regist`,
        [URL_TYPE_CARD_HOME]: card + companyQuery,
      }[url_type]
  }
}
