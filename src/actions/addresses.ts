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

const companyParam = () => `tenant_app_id=${lxapp.tenant_app?.id ?? ''}`

/**
 * The URL at which customers open this web app. Other parameters of the browser's URL are left out: users share this
 * URL, and the parameters can be secret.
 */
const urlForCustomers = (app_id: number) =>
  `${location.origin}${location.pathname}?app_id=${app_id}&${companyParam()}`

const { web, center, order: orderingApp, card: cardApp } = OTHER_CLIENTS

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

const orderingPageUrls = (appUrl: string): Record<number, string | undefined> => ({
  [URL_TYPE_ZRN_REGIST]: `${appUrl}?${companyParam()}&page=regist`,
  [URL_TYPE_ZRN_HOME]: `${appUrl}?${companyParam()}`,
})

const cardPageUrls = (appUrl: string): Record<number, string | undefined> => ({
  [URL_TYPE_CARD_REGIST]: `${appUrl}?${companyParam()}&page=regist`,
  [URL_TYPE_CARD_HOME]: `${appUrl}?${companyParam()}`,
})

/**
 * Returns the URL of a page (`url_type`) in another web app (`app_id`) of this service. If there is no separate app for
 * customers, returns the URL at which customers open this app.
 */
export function getUrl(app_id: number, url_type: number): string | undefined {
  switch (app_id) {
    case APP_TVK_B_W:
    case APP_ZRN_B_W:
    case APP_KVS_B_W:
    case APP_KVS_ZRN_B_W:
      return staffPageUrls(app_id)[url_type] ?? ''
    case APP_TEN_B_W:
      return companyCenterUrls[url_type]
    case APP_ZRN_C_M:
      return orderingApp ? orderingPageUrls(orderingApp)[url_type] : urlForCustomers(app_id)
    case APP_CARD_C_M:
      return cardApp ? cardPageUrls(cardApp)[url_type] : urlForCustomers(app_id)
  }
}
