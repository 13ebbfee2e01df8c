import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

/** The layout of a goods list: 0 for rows, 1 for tiles. The user's choice is stored under `name`. */
export function useListMode(name: string) {
  const storageKey = () => userStorageKey(name)
  const listmode = ref(S2I(getCookie(storageKey())))

  function setListMode(mode: number) {
    listmode.value = mode
    setCookie(storageKey(), mode)
  }
  setListMode(listmode.value)
  return { listmode, switchMode: () => setListMode(listmode.value === 1 ? 0 : 1) }
}
