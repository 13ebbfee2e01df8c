import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isSignInOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/** When the user returns to the client with the back key, iPhones reset these fields to their default value. */
const FIELDS_RESET_BY_IPHONES = 'input[autocomplete=off]'

/** Makes the typed text the default value of the fields, so that a reset does not delete it. */
function saveTypedTextAsDefault() {
  const fields = document.querySelectorAll<HTMLInputElement>(FIELDS_RESET_BY_IPHONES)
  for (const field of fields) field.defaultValue = field.value
}

/**
 * Updates a client that the browser has restored without loading it again (`persisted`). Another browser tab may have
 * changed the cart and the goods collected for bills, so both are read from the device again. If the signed-in user has
 * changed in another tab, the whole client is reloaded.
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
