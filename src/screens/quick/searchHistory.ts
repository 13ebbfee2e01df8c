import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER, EVENT_LOGOUT } from '@/core/constants'
import type { CartWare } from '@/data'
import { useAppEvent } from '@/framework'

/** The wares that the user has opened from the search, newest first. A ware that is opened again keeps its position. */
export function useSearchHistory() {
  const storageKey = () => userStorageKey('fast_search_history')
  const loadHistory = () => {
    const stored = getCookie(storageKey())
    return Array.isArray(stored) ? (stored as CartWare[]) : []
  }
  const history = ref(loadHistory())
  // Each user has a separate history, so a sign-in or sign-out loads another one.
  useAppEvent(() => (history.value = loadHistory()), EVENT_CHECK_USER_AFTER, EVENT_LOGOUT)

  function storeHistory(wares: CartWare[]) {
    history.value = wares
    setCookie(storageKey(), wares)
  }
  return {
    history,
    saveHistory({ id, name }: CartWare) {
      if (!history.value.some((ware) => ware.id === id))
        storeHistory([{ id, name }, ...history.value])
    },
    historyClear: () => storeHistory([]),
    /** Removes one ware from the history. */
    oneClick(index: number) {
      storeHistory(history.value.filter((_, otherIndex) => otherIndex !== index))
    },
  }
}
