type Listener = (id: unknown, param: unknown) => void

const listeners = new Map<number, Listener>()
let lastNumber = 0

/** Returns the number that `unSubscribe` needs. */
export function subscribe(listener: Listener): number {
  listeners.set(++lastNumber, listener)
  return lastNumber
}

export const unSubscribe = (number: number) => listeners.delete(number)

/** Calls every listener. If one fails, the others are still called. */
export function broadcast(id: unknown, param?: unknown) {
  for (const listener of [...listeners.values()]) {
    try {
      listener(id, param)
    } catch {
      // The caller cannot deal with errors of the listeners.
    }
  }
}
