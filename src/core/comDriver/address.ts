import { isObject } from './list'

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The parameters of the client page's address. A text that cannot be decoded stays as it is. */
export function urlParam(): Record<string, string | undefined> {
  const pairs = location.search.slice(1).split('&').filter(Boolean)
  return Object.fromEntries(
    pairs.map((pair) => {
      const [name, ...value] = pair.split('=')
      return [decode(name), decode(value.join('='))]
    }),
  )
}

/** An address with one more pair in its query; a fragment stays at the end. */
export function addUrlParam(address: string, pair: string): string {
  const [path, ...fragment] = address.split('#')
  return [path + (path.includes('?') ? '&' : '?') + pair, ...fragment].join('#')
}

/** A query text: members of members as `a.b`, entries of lists as `a[0]`. */
export function parseParam(param: unknown, path = ''): string {
  if (Array.isArray(param))
    return param.map((value, index) => parseParam(value, `${path}[${index}]`)).join('&')
  if (isObject(param))
    return Object.entries(param)
      .map(([name, value]) => parseParam(value, path ? `${path}.${name}` : name))
      .join('&')
  return `${path}=${encodeURIComponent(String(param))}`
}

/** A server address as this page may use it: over https when the page came that way, never the reverse. */
export const formatUrlProtocl = (address: string) =>
  location.protocol === 'https:' ? address.replace(/^http:/i, 'https:') : address

export const endWith = (text: string, ending: string) => text.endsWith(ending)
export const getCleanUrl = (address: string) => address.split('#')[0]
export const getUrl = () => getCleanUrl(location.href).replace(/[^/?]*(?=$|\?)/, '')

export function createUrl(path: string, query = '', skipCache = true): string {
  if (!skipCache) return `../${path}${query}`
  return `../${path}?v=${Math.floor(Date.now() / 1000)}${query && '&' + query}`
}
