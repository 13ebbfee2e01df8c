import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER, EVENT_LOGOUT } from '@/core/constants'
import type { CartWare } from '@/data'
import { useAppEvent } from '@/framework'

/** The wares that the user has opened from the search, newest first. A ware that is opened again keeps its position. */
export function useSearchHistory() {
  const storageKey = () => userStorageKey('fast_search_history')
  const loadSearchHistory = () => {
    const stored = getCookie(storageKey())
    return Array.isArray(stored) ? (stored as CartWare[]) : []
  }
  const history = ref(loadSearchHistory())
  // Each user has a separate history, which is loaded after a sign-in or sign-out.
  useAppEvent(() => (history.value = loadSearchHistory()), EVENT_CHECK_USER_AFTER, EVENT_LOGOUT)

  function replaceHistory(wares: CartWare[]) {
    history.value = wares
    setCookie(storageKey(), wares)
  }
  return {
    history,
    saveHistory({ id, name }: CartWare) {
      if (!history.value.some((ware) => ware.id === id))
        replaceHistory([{ id, name }, ...history.value])
    },
    historyClear: () => replaceHistory([]),
    /** Removes one ware from the history. */
    oneClick(index: number) {
      replaceHistory(history.value.filter((_, otherIndex) => otherIndex !== index))
    },
  }
}
