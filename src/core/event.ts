export type EventHandler = (eventID: number, param: unknown) => unknown

/** The application's event bus. Open forms register a handler here and are told of changes, such as a sign-out. */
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
        // Errors are ignored: the caller only announces a change and cannot deal with errors of the handlers.
      }
    }
  }
}
