import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isSignInOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/** iPhones set fields without autocompletion back to their defaults: so these are what was typed. */
function keepTyped() {
  const fields = document.querySelectorAll<HTMLInputElement>('input[autocomplete=off]')
  for (const field of fields) field.defaultValue = field.value
}

/** Takes over what the device keeps by now; of who has left, or is another by now, nothing may be left. */
async function refreshRestoredPage({ persisted }: PageTransitionEvent) {
  if (!persisted) return
  cartKeeping.load()
  loadBillCache()
  const isOtherAccount = S2S(getCookie('name')) !== lxapp.account
  if (isOtherAccount || (await isSignInOutdated())) location.reload()
}

/** A page that one goes back to in the browser stands as it was left, and has heard nothing since. */
export function watchPageRestore() {
  addEventListener('pagehide', keepTyped)
  addEventListener('pageshow', refreshRestoredPage)
}
