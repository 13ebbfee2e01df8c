import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

const ROWS = 0
const TILES = 1

/** The layout of a goods list: rows or tiles. The choice is stored for each user, under `name`. */
export function useListMode(name: string) {
  const storageKey = () => userStorageKey(name)
  const listmode = ref(S2I(getCookie(storageKey())))
  const storeMode = () => setCookie(storageKey(), listmode.value)
  storeMode()

  function switchMode() {
    listmode.value = listmode.value === TILES ? ROWS : TILES
    storeMode()
  }
  return { listmode, switchMode }
}
