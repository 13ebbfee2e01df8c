import { isObject } from './list'

const decodeIfPossible = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The query parameters in the URL of the client. Parameters that cannot be decoded are returned as they are. */
export function urlParam(): Record<string, string | undefined> {
  const pairs = location.search.slice(1).split('&').filter(Boolean)
  return Object.fromEntries(
    pairs.map((pair) => {
      const [name, ...valueParts] = pair.split('=')
      const value = valueParts.join('=')
      return [decodeIfPossible(name), decodeIfPossible(value)]
    }),
  )
}

/** Adds a `name=value` pair to the query of a URL. A fragment stays at the end. */
export function addUrlParam(url: string, pair: string): string {
  const [path, ...fragment] = url.split('#')
  const separator = path.includes('?') ? '&' : '?'
  return [path + separator + pair, ...fragment].join('#')
}

/** Converts a record to the query of a URL: `{ a: 1, b: { c: 2 }, d: [3] }` becomes "a=1&b.c=2&d[0]=3". */
export function parseParam(param: unknown, name = ''): string {
  if (Array.isArray(param))
    return param.map((entry, index) => parseParam(entry, `${name}[${index}]`)).join('&')
  if (isObject(param))
    return Object.entries(param)
      .map(([key, value]) => parseParam(value, name ? `${name}.${key}` : key))
      .join('&')
  return `${name}=${encodeURIComponent(String(param))}`
}

/** Changes http to https if the client was loaded over https, because the browser then blocks http requests. */
export const formatUrlProtocl = (url: string) =>
  location.protocol === 'https:' ? url.replace(/^http:/i, 'https:') : url

export const endWith = (text: string, ending: string) => text.endsWith(ending)
/** A URL without its fragment, which is the part from "#" on. */
export const getCleanUrl = (url: string) => url.split('#')[0]

const FILE_NAME = /[^/?]*(?=$|\?)/
/** The URL of this client with its query, but without the file name. */
export const getUrl = () => getCleanUrl(location.href).replace(FILE_NAME, '')

/**
 * The relative URL of a file. With `skipCache`, it contains the current time, so that the browser does not use its
 * cache. Without `skipCache`, `query` must begin with "?".
 */
export function createUrl(path: string, query = '', skipCache = true): string {
  if (!skipCache) return `../${path}${query}`
  const uncachedUrl = `../${path}?v=${Math.floor(Date.now() / 1000)}`
  return query ? `${uncachedUrl}&${query}` : uncachedUrl
}
