import { ref } from 'vue'
import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import type { CartWare } from '@/data'

/** The goods that the operator has opened from a search, the newest first, each where it first came. */
export function useSearchHistory() {
  const key = () => getCookieKey() + 'fast_search_history'
  const kept = getCookie(key())
  const history = ref(Array.isArray(kept) ? (kept as CartWare[]) : [])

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
