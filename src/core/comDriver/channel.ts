type Listener = (id: unknown, param: unknown) => void

const listeners = new Map<number, Listener>()
let lastNumber = 0

/** Registers a listener for `broadcast`. Returns a number with which `unSubscribe` removes it again. */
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
      // Errors are ignored, because the caller cannot deal with errors of the listeners.
    }
  }
}
