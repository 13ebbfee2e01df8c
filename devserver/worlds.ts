import { createSeed } from './seed'
import type { World } from './world'

/** Creates a world with the demo data. */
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

/** High enough that a test's world still exists after the test has waited for half a minute while others started. */
const MAX_WORLDS = 120

/**
 * All worlds by name. If there are too many, the least recently used one is removed. The world without a name
 * is always kept: it belongs to people who use the client in a browser.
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
