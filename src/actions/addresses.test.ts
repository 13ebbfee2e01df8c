/*
 * Checks that getUrl falls back to the current origin and path for both kinds of customer app, and
 * adds just the app id and the company id, so that a token in the browser's address stays out of
 * shared links.
 */
import { expect, test, vi } from 'vitest'
import { APP_CARD_C_M, APP_ZRN_C_M, URL_TYPE_CARD_HOME, URL_TYPE_ZRN_HOME } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { getUrl } from '.'

test.each([
  ['to order', APP_ZRN_C_M, URL_TYPE_ZRN_HOME],
  ['for their cards', APP_CARD_C_M, URL_TYPE_CARD_HOME],
])(
  'customers without another client get the address of this one %s, without the parameters of the current address',
  (_, app_id, type) => {
    vi.stubGlobal('location', {
      origin: 'https://shop.example',
      pathname: '/client/',
      search: '?token=secret&app_id=23',
    })
    lxapp.tenant_app = { id: 57 }
    expect(getUrl(app_id, type)).toBe(
      `https://shop.example/client/?app_id=${app_id}&tenant_app_id=57`,
    )
    vi.unstubAllGlobals()
  },
)
