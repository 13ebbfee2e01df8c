import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isSignInOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/**
 * iPhones reset fields with `autocomplete=off` to their default value when they restore a page. So this
 * function makes the typed text the default value.
 */
function keepTypedText() {
  const fields = document.querySelectorAll<HTMLInputElement>('input[autocomplete=off]')
  for (const field of fields) field.defaultValue = field.value
}

/**
 * Loads the cart and the bills from the device again, since another tab may have changed them. If somebody has signed in
 * or out meanwhile, reloads the whole client.
 */
async function refreshRestoredPage({ persisted }: PageTransitionEvent) {
  if (!persisted) return
  cartKeeping.load()
  loadBillCache()
  const isOtherAccount = S2S(getCookie('name')) !== lxapp.account
  if (isOtherAccount || (await isSignInOutdated())) location.reload()
}

/**
 * When the user leaves the client and comes back with the back key, the browser may show the client as it was, without
 * loading it again. This function keeps the typed text in that case, and updates the data.
 */
export function watchPageRestore() {
  addEventListener('pagehide', keepTypedText)
  addEventListener('pageshow', refreshRestoredPage)
}
