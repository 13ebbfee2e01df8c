import { ref } from 'vue'
import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER, EVENT_LOGOUT } from '@/core/constants'
import type { CartWare } from '@/data'
import { useAppEvent } from '@/framework'

/** The goods that the operator has opened from a search, the newest first, each where it first came. */
export function useSearchHistory() {
  const key = () => getCookieKey() + 'fast_search_history'
  const read = () => {
    const kept = getCookie(key())
    return Array.isArray(kept) ? (kept as CartWare[]) : []
  }
  const history = ref(read())
  // Who signs in on the page finds their own.
  useAppEvent(() => (history.value = read()), EVENT_CHECK_USER_AFTER, EVENT_LOGOUT)

  function keep(wares: CartWare[]) {
    history.value = wares
    setCookie(key(), wares)
  }
  return {
    history,
    saveHistory({ id, name }: CartWare) {
      if (!history.value.some((ware) => ware.id === id)) keep([{ id, name }, ...history.value])
    },
    historyClear: () => keep([]),
    oneClick: (place: number) => keep(history.value.filter((_, at) => at !== place)),
  }
}
