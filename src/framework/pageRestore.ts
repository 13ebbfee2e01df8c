import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isSignInOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/** iPhones reset these fields to their default value when they show the client again. */
const FIELDS_RESET_BY_IPHONES = 'input[autocomplete=off]'

/** Makes the typed text the default value of the fields, so that a reset does not delete it. */
function saveTypedTextAsDefault() {
  const fields = document.querySelectorAll<HTMLInputElement>(FIELDS_RESET_BY_IPHONES)
  for (const field of fields) field.defaultValue = field.value
}

/**
 * Updates the client when the browser shows it again without loading it. Reads the cart and the bills from the device,
 * since the client may have changed them in another browser tab. If somebody has signed in or out there, reloads the
 * whole client.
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
 * loading it again. In that case, the typed text is kept and the data is updated.
 */
export function watchPageRestore() {
  addEventListener('pagehide', saveTypedTextAsDefault)
  addEventListener('pageshow', refreshRestoredPage)
}
