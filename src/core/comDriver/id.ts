import { S2S } from './convert'
import { getCookie, setCookie } from './store'

/** A random text of lower-case letters. */
export const randString = (length = 32) =>
  Array.from({ length: length || 32 }, () =>
    String.fromCharCode(97 + Math.floor(Math.random() * 26)),
  ).join('')

export const createID = (head = '') => head + Date.now() + randString(8)

/** Returns the id of this device. On first use the id is created and stored. */
export function getDeviceID(): string {
  const storedId = S2S(getCookie('deviceid'))
  if (storedId) return storedId
  const newId = randString(16) + Math.floor(Date.now() / 1000) * 1000
  setCookie('deviceid', newId)
  return newId
}
