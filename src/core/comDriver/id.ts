import { S2S } from './convert'
import { getCookie, setCookie } from './store'

/** So many letters from a to z, each as likely as the others. */
export const randString = (length = 32) =>
  Array.from({ length: length || 32 }, () =>
    String.fromCharCode(97 + Math.floor(Math.random() * 26)),
  ).join('')

export const createID = (head = '') => head + Date.now() + randString(8)

/** An id of this device, made when it is first asked for. */
export function getDeviceID(): string {
  const storedId = S2S(getCookie('deviceid'))
  if (storedId) return storedId
  const newId = randString(16) + Math.floor(Date.now() / 1000) * 1000
  setCookie('deviceid', newId)
  return newId
}
