import { ref } from 'vue'
import { getCookieKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

/** How a screen lays out its goods, 0 as cards, 1 as tiles, as the operator left it. */
export function useListMode(name: string) {
  const key = () => getCookieKey() + name
  const listmode = ref(S2I(getCookie(key())))

  function listModeChange(mode: number) {
    listmode.value = mode
    setCookie(key(), mode)
  }
  listModeChange(listmode.value)
  return { listmode, switchMode: () => listModeChange(listmode.value === 1 ? 0 : 1) }
}
