import type { ContainerModules } from './modules'

/**
 * The functions of the phone that the container offers as `window.container`. The container is the native app in which
 * this web client runs.
 */
export interface ContainerBridge {
  deviceId: string
  /** "ios" or "android". */
  systemType: string
  openWindow(name: string, url: string, headers?: Record<string, string>): void
  /**
   * Calls `pressed` whenever the user presses the phone's back key, or with an error if the phone app reports one. This
   * function is missing on phones without a back key.
   */
  onBackKey?(pressed: (error?: unknown) => void): void
  /** Closes the app without asking the user. */
  closeApp(): void
  /** Caches a picture on the phone and returns the URL of the cached file. Returns undefined if that failed. */
  cacheImage(url: string): Promise<string | undefined>
  /** Lets the user take or choose a picture. Returns undefined if that failed. */
  getPicture(options: {
    sourceType: 'camera' | 'library'
    encodingType: 'jpg'
    mediaValue: 'pic'
    destinationType: 'base64'
    quality: number
    saveToPhotoAlbum: boolean
  }): Promise<{ base64Data?: string } | undefined>
  /** The phone's protected store for secrets. The client keeps the sign-in token and the password there. */
  keyStore: {
    get(name: string): Promise<string | null>
    set(name: string, value: string): Promise<void>
    remove(name: string): Promise<void>
  }
  /** Returns a native module, such as the scanner, or undefined if this version of the phone app lacks the module. */
  module<Name extends keyof ContainerModules>(name: Name): ContainerModules[Name] | undefined
}

declare global {
  interface Window {
    container?: ContainerBridge
  }
}

const READY = 'containerready'

/**
 * Access to the container, the native app in which this web client runs. In a browser there is no container, and
 * `deviceId` and `systemType` are empty.
 */
export const container = {
  get bridge() {
    return window.container
  },
  get isPresent() {
    return !!window.container
  },
  get deviceId() {
    return window.container?.deviceId ?? ''
  },
  get systemType() {
    return window.container?.systemType ?? ''
  },
  whenReady(start: () => void) {
    if (window.container) start()
    else document.addEventListener(READY, start, { once: true })
  },
}
