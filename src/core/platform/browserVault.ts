import type { Vault } from './keyStore'

const STORE = 'secrets'
const KEY = 'key'

interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

const settled = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('storage'))
  })

function openStore() {
  const request = indexedDB.open('keys', 1)
  request.onupgradeneeded = () => request.result.createObjectStore(STORE)
  return settled(request)
}

/**
 * The browser has no key store. Texts are encrypted with a key that the browser keeps and never hands
 * out; there is none where the page came over an open connection.
 */
export async function browserVault(): Promise<Vault | undefined> {
  if (!globalThis.crypto?.subtle || !globalThis.indexedDB) return undefined
  const database = await openStore()
  const store = (mode: IDBTransactionMode) => database.transaction(STORE, mode).objectStore(STORE)

  let key = (await settled(store('readonly').get(KEY))) as CryptoKey | undefined
  if (!key) {
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    // Another tab may have kept its key meanwhile: the first one holds for all.
    const keys = store('readwrite')
    key = (await settled(keys.get(KEY))) as CryptoKey | undefined
    if (!key) {
      await settled(keys.put(made, KEY))
      key = made
    }
  }
  const own = key

  return {
    async get(name) {
      const sealed = (await settled(store('readonly').get(name))) as Sealed | undefined
      if (!sealed) return null
      const { iv, data } = sealed
      return new TextDecoder().decode(
        await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, own, data),
      )
    },
    async set(name, value) {
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const text = new TextEncoder().encode(value)
      const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, own, text)
      await settled(store('readwrite').put({ iv, data } satisfies Sealed, name))
    },
    async remove(name) {
      await settled(store('readwrite').delete(name))
    },
  }
}
