import type { Vault } from './keyStore'

const STORE = 'secrets'
const KEY = 'key'

interface EncryptedText {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

const awaitRequest = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('storage'))
  })

function openDatabase() {
  const request = indexedDB.open('keys', 1)
  request.onupgradeneeded = () => request.result.createObjectStore(STORE)
  return awaitRequest(request)
}

type OpenStore = (mode: IDBTransactionMode) => IDBObjectStore

/** Returns the key with which all secrets are encrypted. On first use, the key is created and stored. */
async function loadOrCreateKey(openStore: OpenStore): Promise<CryptoKey> {
  const storedKey = await awaitRequest<CryptoKey | undefined>(openStore('readonly').get(KEY))
  if (storedKey) return storedKey
  const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Another tab may have stored a key meanwhile. All tabs must use the same key, so the stored key wins.
  const keys = openStore('readwrite')
  const keyOfOtherTab = await awaitRequest<CryptoKey | undefined>(keys.get(KEY))
  if (keyOfOtherTab) return keyOfOtherTab
  await awaitRequest(keys.put(newKey, KEY))
  return newKey
}

/**
 * Opens the browser's protected store for passwords and sign-in tokens. The store encrypts them with a key that the
 * browser never reveals to scripts. Returns undefined if the browser offers no encryption, e.g. on pages without https.
 */
export async function openBrowserVault(): Promise<Vault | undefined> {
  const canEncrypt = !!globalThis.crypto?.subtle
  if (!canEncrypt || !globalThis.indexedDB) return undefined
  const database = await openDatabase()
  const openStore: OpenStore = (mode) => database.transaction(STORE, mode).objectStore(STORE)

  const encryptionKey = await loadOrCreateKey(openStore)
  return createVault(openStore, encryptionKey)
}

function createVault(openStore: OpenStore, encryptionKey: CryptoKey): Vault {
  return {
    async get(name) {
      const request: IDBRequest<EncryptedText | undefined> = openStore('readonly').get(name)
      const encrypted = await awaitRequest(request)
      if (!encrypted) return null
      const { iv, data } = encrypted
      const text = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, encryptionKey, data)
      return new TextDecoder().decode(text)
    },
    async set(name, value) {
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const text = new TextEncoder().encode(value)
      const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, encryptionKey, text)
      await awaitRequest(openStore('readwrite').put({ iv, data } satisfies EncryptedText, name))
    },
    async remove(name) {
      await awaitRequest(openStore('readwrite').delete(name))
    },
  }
}
