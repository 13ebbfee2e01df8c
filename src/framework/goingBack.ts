import { S2S, getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { isOutdated } from '@/core/platform/keyStore'
import { cartKeeping, loadBillCache } from '@/data'

/** iPhones set fields without autocompletion back to their defaults: so these are what was typed. */
function keepTyped() {
  const fields = document.querySelectorAll<HTMLInputElement>('input[autocomplete=off]')
  for (const field of fields) field.defaultValue = field.value
}

/** Takes over what the device keeps by now; of who has left, or is another by now, nothing may be left. */
async function catchUp({ persisted }: PageTransitionEvent) {
  if (!persisted) return
  cartKeeping.load()
  loadBillCache()
  const isOther = S2S(getCookie('name')) !== lxapp.account
  if (isOther || (await isOutdated())) location.reload()
}

/** A page that one goes back to in the browser stands as it was left, and has heard nothing since. */
export function awaitReturn() {
  addEventListener('pagehide', keepTyped)
  addEventListener('pageshow', catchUp)
}
