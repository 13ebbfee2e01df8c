import { S2S } from './convert'
import { getCookie, setCookie } from './store'

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'
const randomLetter = () => LETTERS[Math.floor(Math.random() * LETTERS.length)]

export const randString = (length?: number) =>
  Array.from({ length: length || 32 }, randomLetter).join('')

export const createID = (head = '') => head + Date.now() + randString(8)

export function getDeviceID(): string {
  const storedId = S2S(getCookie('deviceid'))
  if (storedId) return storedId
  const timestamp = Math.floor(Date.now() / 1000) * 1000
  const newId = `${randString(16)}${timestamp}`
  setCookie('deviceid', newId)
  return newId
}
