type Listener = (id: unknown, param: unknown) => void

const listeners = new Map<number, Listener>()
let lastNumber = 0

/** Answers the number under which the listener can be taken off again. */
export function subscribe(listener: Listener): number {
  listeners.set(++lastNumber, listener)
  return lastNumber
}

export const unSubscribe = (number: number) => listeners.delete(number)

/** Tells every listener; one that fails does not stop the others. */
export function broadcast(id: unknown, param?: unknown) {
  for (const listener of [...listeners.values()]) {
    try {
      listener(id, param)
    } catch {
      // Nobody waits for an answer.
    }
  }
}
