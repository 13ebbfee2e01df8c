import { ref } from 'vue'
import { userStorageKey } from '@/core/appDriver'
import { S2I, getCookie, setCookie } from '@/core/comDriver'

const ROWS = 0
const TILES = 1

/** The layout of a goods list: rows or tiles. The choice is stored for each user, under `name`. */
export function useListMode(name: string) {
  const storageKey = () => userStorageKey(name)
  const listmode = ref(ROWS)

  function setListMode(mode: number) {
    listmode.value = mode
    setCookie(storageKey(), mode)
  }
  const storedMode = S2I(getCookie(storageKey()))
  setListMode(storedMode)
  const switchMode = () => setListMode(listmode.value === TILES ? ROWS : TILES)
  return { listmode, switchMode }
}
