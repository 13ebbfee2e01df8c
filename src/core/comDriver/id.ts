import { S2S } from './convert'
import { getCookie, setCookie } from './store'

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'
const randomLetter = () => LETTERS[Math.floor(Math.random() * LETTERS.length)]

/** Returns a text of random letters. Without a length, or with the length 0, it has 32 letters. */
export const randString = (length?: number) =>
  Array.from({ length: length || 32 }, randomLetter).join('')

/** Creates a unique id. It begins with `head`. */
export const createID = (head = '') => head + Date.now() + randString(8)

export function getDeviceID(): string {
  const storedId = S2S(getCookie('deviceid'))
  if (storedId) return storedId
  const timestamp = Math.floor(Date.now() / 1000) * 1000
  const newId = `${randString(16)}${timestamp}`
  setCookie('deviceid', newId)
  return newId
}
