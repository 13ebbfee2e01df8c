export type EventHandler = (eventID: number, param: unknown) => unknown

/** The application event bus: tells every open form and long-lived panel that something has changed. */
export class Event {
  _handlers = new Map<string, EventHandler>()

  add(callbackID: string, callback: EventHandler) {
    this._handlers.set('A' + callbackID, callback)
  }

  delete(callbackID: string) {
    this._handlers.delete('A' + callbackID)
  }

  /** Awaits each handler in turn; a failing one never stops the others. */
  async run(eventID: number, param: unknown = {}) {
    for (const key of [...this._handlers.keys()]) {
      try {
        await this._handlers.get(key)?.(eventID, param)
      } catch {
        // Who announces a change learns nothing of how others took it.
      }
    }
  }
}
