import { createWorld, type World } from './world'

/** More tests than these do not run at once. */
const MOST = 40

/**
 * The worlds by name. The one that was asked for longest ago makes room for a new one, but not that of the people who
 * use the client: it has no name.
 */
export class Worlds {
  _worlds = new Map<string, World>()

  constructor(readonly most = MOST) {}

  of(name: string): World {
    const world = this._worlds.get(name) ?? createWorld()
    this.end(name)
    this._worlds.set(name, world)
    const names = [...this._worlds.keys()].filter(Boolean)
    if (names.length > this.most) this.end(names[0])
    return world
  }

  end(name: string) {
    this._worlds.delete(name)
  }
}
