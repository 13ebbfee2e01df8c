import { ref, watch } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

const ROWS = 0
const TILES = 1

/** The layout of a goods list: rows or tiles. The choice is stored for each user, under `name`. */
export function useListMode(name: string) {
  const storageKey = () => userStorageKey(name)
  const storedMode = S2I(getCookie(storageKey()))
  const listmode = ref(storedMode)
  const storeMode = (mode: number) => setCookie(storageKey(), mode)
  watch(listmode, storeMode, { immediate: true })

  function switchMode() {
    listmode.value = listmode.value === TILES ? ROWS : TILES
  }
  return { listmode, switchMode }
}
