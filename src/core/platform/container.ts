import type { ContainerModules } from './modules'

/** What the hybrid container puts on the window of the pages it shows. */
export interface ContainerBridge {
  deviceId: string
  /** "ios" or the name of another system. */
  systemType: string
  openWindow(name: string, address: string, headers?: Record<string, string>): void
  /** Takes over the phone's back key; a press may report an error in its place. Missing on phones without that key. */
  onBackKey?(pressed: (error?: unknown) => void): void
  /** Closes the app without a question of its own. */
  closeApp(): void
  /** The local address of a cached picture. */
  cacheImage(address: string): Promise<string | undefined>
  /** Has a picture taken or chosen; there is no answer when that failed. */
  getPicture(options: {
    sourceType: 'camera' | 'library'
    encodingType: 'jpg'
    mediaValue: 'pic'
    destinationType: 'base64'
    quality: number
    saveToPhotoAlbum: boolean
  }): Promise<{ base64Data?: string } | undefined>
  /** The system's key store. */
  keyStore: {
    get(name: string): Promise<string | null>
    set(name: string, value: string): Promise<void>
    remove(name: string): Promise<void>
  }
  /** A native module: scanner, printer, sharing; an older container may lack it. */
  module<Name extends keyof ContainerModules>(name: Name): ContainerModules[Name] | undefined
}

declare global {
  interface Window {
    container?: ContainerBridge
  }
}

const READY = 'containerready'

/** The container around the client; outside one there is no device id and the system is unknown. */
export const container = {
  get bridge() {
    return window.container
  },
  get present() {
    return !!window.container
  },
  get deviceId() {
    return window.container?.deviceId ?? ''
  },
  get systemType() {
    return window.container?.systemType ?? ''
  },
  /** Runs `start` once the bridge is there, at once when it is there already. */
  whenReady(start: () => void) {
    if (window.container) start()
    else document.addEventListener(READY, start, { once: true })
  },
}
