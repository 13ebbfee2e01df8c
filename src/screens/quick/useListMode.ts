import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

/** The layout of a goods list: 0 for rows, 1 for tiles. The choice is stored for each user, under `name`. */
export function useListMode(name: string) {
  const storageKey = () => userStorageKey(name)
  const listmode = ref(0)

  function setListMode(mode: number) {
    listmode.value = mode
    setCookie(storageKey(), mode)
  }
  const storedMode = S2I(getCookie(storageKey()))
  setListMode(storedMode)
  return { listmode, switchMode: () => setListMode(listmode.value === 1 ? 0 : 1) }
}
