import { ref } from 'vue'
import { getCookieKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

/** How a screen lays out its goods, 0 as cards, 1 as tiles, as the operator left it. */
export function useListMode(name: string) {
  const storageKey = () => getCookieKey() + name
  const listmode = ref(S2I(getCookie(storageKey())))

  function setListMode(mode: number) {
    listmode.value = mode
    setCookie(storageKey(), mode)
  }
  setListMode(listmode.value)
  return { listmode, switchMode: () => setListMode(listmode.value === 1 ? 0 : 1) }
}
