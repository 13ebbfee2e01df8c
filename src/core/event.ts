export type EventHandler = (eventID: number, param: unknown) => unknown

/** The application's event bus. Open forms register a handler here and are told of changes, such as a sign-out. */
export class Event {
  _handlers = new Map<string, EventHandler>()

  add(callbackID: string, callback: EventHandler) {
    this._handlers.set(callbackID, callback)
  }

  delete(callbackID: string) {
    this._handlers.delete(callbackID)
  }

  /** Runs the handlers one after the other. If one fails, the others still run. A handler may remove other handlers. */
  async run(eventID: number, param: unknown = {}) {
    const idsAtStart = [...this._handlers.keys()]
    for (const id of idsAtStart) {
      try {
        await this._handlers.get(id)?.(eventID, param)
      } catch {
        // Errors are ignored: the caller only announces a change and cannot deal with errors of the handlers.
      }
    }
  }
}
