import { createSeed } from './seed'
import type { World } from './world'

/** A world as it begins, out of the seed. */
export const createWorld = (): World => ({
  ...createSeed(),
  origin: '',
  tokens: new Map(),
  carts: [],
  payments: new Map(),
  jobs: new Map(),
  smsCodes: new Map(),
  registrants: new Map(),
  faultOrders: [],
  holds: [],
  log: [],
  nextId: 10_000_000,
})

/** More tests than these do not come and go while one of them waits for half a minute. */
const MAX_WORLDS = 120

/**
 * The worlds by name. The one that was asked for longest ago makes room for a new one, but not that of the people who
 * use the client: it has no name.
 */
export class Worlds {
  _worlds = new Map<string, World>()

  constructor(readonly limit = MAX_WORLDS) {}

  get(name: string): World {
    const world = this._worlds.get(name) ?? createWorld()
    this.remove(name)
    this._worlds.set(name, world)
    const names = [...this._worlds.keys()].filter(Boolean)
    if (names.length > this.limit) this.remove(names[0])
    return world
  }

  remove(name: string) {
    this._worlds.delete(name)
  }
}
