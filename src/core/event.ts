export type EventHandler = (eventID: number, param: unknown) => unknown

/** The application's event bus. Open forms register a handler here to learn of events such as a sign-out. */
export class Event {
  _handlers = new Map<string, EventHandler>()

  add(callbackID: string, callback: EventHandler) {
    this._handlers.set(callbackID, callback)
  }

  delete(callbackID: string) {
    this._handlers.delete(callbackID)
  }

  /** Runs the handlers one after the other. A handler that is removed before its turn does not run. */
  async run(eventID: number, param: unknown = {}) {
    const idsAtStart = [...this._handlers.keys()]
    for (const id of idsAtStart) {
      const handler = this._handlers.get(id)
      try {
        await handler?.(eventID, param)
      } catch {
        // If one handler fails, the others still run.
      }
    }
  }
}
