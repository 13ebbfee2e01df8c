import defaultWare from './default_ware.svg?inline'

/** Adds a size to the URL of a picture, so that the file server returns the picture in that size. */
function urlWithSize(url: string, width?: number, height?: number) {
  const sizes = [width && `w_${width}`, height && `h_${height}`].filter(Boolean)
  if (!url || !sizes.length) return url
  return `${url}?x-oss-process=image/resize,${sizes.join(',')}`
}

/** These functions return the URL of a picture in a given width (w), a given height (h), or both. */
export const oss_w = (url: string, width?: number) => urlWithSize(url, width)
export const oss_h = (url: string, height?: number) => urlWithSize(url, undefined, height)
export const oss_w_h = (url: string, width?: number, height?: number) =>
  width && height ? urlWithSize(url, width, height) : url

const defaultImages: Record<string, string | undefined> = { ware: defaultWare }

/** Returns the URL of a picture or, if it is empty, the default picture for `name`, e.g. 'ware'. */
export const defaultImage = (url: string, name: string) => url || (defaultImages[name] ?? '')

/** Like `defaultImage`, but returns a URL for which the file server resizes the picture. */
export function formatImage(url: string, name: string, width?: number, height?: number) {
  const resizedUrl = urlWithSize(url, width, height)
  return defaultImage(resizedUrl, name)
}
