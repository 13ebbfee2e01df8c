import defaultWare from './default_ware.svg?inline'
import { F2S, S2I, formatTimeStamp, shortest } from './comDriver'
import {
  DECIMAL_DISCOUNT,
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  DECIMAL_TAX,
} from './constants'

/** How screens write values. An empty value never fails. */

export const sumto = (value: unknown) => F2S(value, DECIMAL_SUMTO)
export const price = (value: unknown) => F2S(value, DECIMAL_PRICE)
export const quantity = (value: unknown) => F2S(value, DECIMAL_QUANTITY)
export const discount = (value: unknown) => F2S(value, DECIMAL_DISCOUNT)
export const tax = (value: unknown) => F2S(value, DECIMAL_TAX)
export const int = S2I

/** An amount as it stands behind the currency sign. */
export const yuan = (value: unknown) =>
  `¥${value === null || value === '' || Number.isNaN(Number(value)) ? 0 : value}`

/** Above 10000 in ten thousands, in the shortest form. */
export const num = (value: unknown, decimals = 2) =>
  Number(value) > 10000 ? `${shortest(Number(value) / 10000, decimals)}万` : value

export const formatStamp = (stamp: unknown, format = 'yyyy-MM-dd hh:mm:ss') =>
  S2I(stamp) ? formatTimeStamp(S2I(stamp), format) : ''

export const formatStampDate = (stamp: unknown) => formatStamp(stamp, 'yyyy-MM-dd')

/** The address of a picture of the object store in a smaller size. */
const resized = (address: string, ...sizes: string[]) =>
  address && `${address}?x-oss-process=image/resize,${sizes.join(',')}`

export const oss_w = (address: string, width?: number) =>
  width ? resized(address, `w_${width}`) : address
export const oss_h = (address: string, height?: number) =>
  height ? resized(address, `h_${height}`) : address
export const oss_w_h = (address: string, width?: number, height?: number) =>
  width && height ? resized(address, `w_${width}`, `h_${height}`) : address

const defaults: Record<string, string | undefined> = { ware: defaultWare }

/** The picture, or the one that stands for a record without. */
export const defaultImage = (address: string, name: string) => address || (defaults[name] ?? '')
