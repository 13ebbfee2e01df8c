export type EventHandler = (eventID: number, param: unknown) => unknown

/** The application's event bus. Open forms and long-lived panels register here to learn of changes. */
export class Event {
  _handlers = new Map<string, EventHandler>()

  add(callbackID: string, callback: EventHandler) {
    this._handlers.set('A' + callbackID, callback)
  }

  delete(callbackID: string) {
    this._handlers.delete('A' + callbackID)
  }

  /** Runs the handlers one after the other. If one fails, the others still run. */
  async run(eventID: number, param: unknown = {}) {
    for (const key of [...this._handlers.keys()]) {
      try {
        await this._handlers.get(key)?.(eventID, param)
      } catch {
        // The caller only announces a change. It cannot deal with errors of the handlers.
      }
    }
  }
}
