import defaultWare from './default_ware.svg?inline'

/** Adds a size to the URL of a picture, so that the file server returns the picture in that size. */
function resizedAddress(address: string, width?: number, height?: number) {
  const sizes = [width && `w_${width}`, height && `h_${height}`].filter(Boolean)
  if (!address || !sizes.length) return address
  return `${address}?x-oss-process=image/resize,${sizes.join(',')}`
}

/** These functions return the URL of a picture in a given width (w), a given height (h), or both. */
export const oss_w = (address: string, width?: number) => resizedAddress(address, width)
export const oss_h = (address: string, height?: number) =>
  resizedAddress(address, undefined, height)
export const oss_w_h = (address: string, width?: number, height?: number) =>
  width && height ? resizedAddress(address, width, height) : address

const defaultImages: Record<string, string | undefined> = { ware: defaultWare }

/** Returns the URL of a picture unchanged. If it is empty, returns the default picture for `name`, e.g. for 'ware'. */
export const defaultImage = (address: string, name: string) =>
  address || (defaultImages[name] ?? '')

/** Like `defaultImage`, but the picture has the given size. */
export function formatImage(address: string, name: string, width?: number, height?: number) {
  const addressWithSize = resizedAddress(address, width, height)
  return defaultImage(addressWithSize, name)
}
