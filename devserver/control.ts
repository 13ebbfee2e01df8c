import { Hold } from './hold'
import type { LoggedRequest, FaultOrder, World } from './world'

/** What a test can change in its world. The response is always a `WorldReport`. */
export interface Control {
  /** Replaces the world by a new one. */
  reset?: true
  orders?: FaultOrder[]
  expire?: true
  /** Keeps responses back until `release` is called with the same id. */
  hold?: FaultOrder & { id: string }
  /** The id of the responses to release. */
  release?: string
}

/** What a test can read from its world. */
export interface WorldReport {
  requests: LoggedRequest[]
  /** The last code sent to each phone. */
  smsCodes: Record<string, string>
  /** The ids of all holds that have kept back at least one response so far. */
  held: string[]
  /** How many responses this call has released. */
  released: number
}

export function applyControl(
  world: World,
  { orders, expire, hold, release }: Control,
): WorldReport {
  if (orders) world.faultOrders = [...world.faultOrders.filter((order) => order.hold), ...orders]
  if (expire) world.tokens.clear()
  if (hold) {
    const { id, ...order } = hold
    world.holds.push(new Hold(id))
    world.faultOrders.push({ ...order, hold: world.holds.at(-1) })
  }
  return {
    requests: world.log,
    smsCodes: Object.fromEntries(world.smsCodes),
    held: world.holds.filter(({ hasRequests }) => hasRequests).map(({ id }) => id),
    released: world.holds.find(({ id }) => id === release)?.release() ?? 0,
  }
}
