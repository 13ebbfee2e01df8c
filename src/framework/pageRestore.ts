import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isSignInOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/**
 * iPhones reset fields with `autocomplete=off` to their default value when they restore a page. So the typed text is
 * made the default.
 */
function keepTypedText() {
  const fields = document.querySelectorAll<HTMLInputElement>('input[autocomplete=off]')
  for (const field of fields) field.defaultValue = field.value
}

/** Reloads what is stored on the device. If somebody has signed in or out since, reloads the whole client. */
async function refreshRestoredPage({ persisted }: PageTransitionEvent) {
  if (!persisted) return
  cartKeeping.load()
  loadBillCache()
  const isOtherAccount = S2S(getCookie('name')) !== lxapp.account
  if (isOtherAccount || (await isSignInOutdated())) location.reload()
}

/**
 * When the user goes back in the browser, it may restore a page as it was left, without loading it. Keeps the typed
 * text in such a page and updates its data.
 */
export function watchPageRestore() {
  addEventListener('pagehide', keepTypedText)
  addEventListener('pageshow', refreshRestoredPage)
}
