type Listener = (id: unknown, param: unknown) => void

const listeners = new Map<number, Listener>()
let lastId = 0

export function subscribe(listener: Listener): number {
  listeners.set(++lastId, listener)
  return lastId
}

export const unSubscribe = (listenerId: number) => listeners.delete(listenerId)

export function broadcast(id: unknown, param?: unknown) {
  for (const listener of [...listeners.values()]) {
    try {
      listener(id, param)
    } catch {
      // If one listener fails, the others are still called.
    }
  }
}
