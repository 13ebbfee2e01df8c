import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isOutdated } from '@/core/platform/keyStore'
import { loadBillCache } from './caches'
import { cartKeeping } from './cartKeeping'

/**
 * A page that one goes back to in the browser stands as it was left, and has heard nothing since. It takes over what the
 * device keeps by now; of who has left, or is another by now, nothing may be left.
 */
export const catchUpOnReturn = () =>
  addEventListener('pageshow', async ({ persisted }) => {
    if (!persisted) return
    cartKeeping.load()
    loadBillCache()
    const isOther = S2S(getCookie('name')) !== lxapp.account
    if (isOther || (await isOutdated())) location.reload()
  })
