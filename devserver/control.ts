import { Hold } from './hold'
import type { LoggedRequest, FaultOrder, World } from './world'

/** What a test asks of its world: orders for coming answers, or the requests so far. */
export interface Control {
  /** From here on in a fresh world. */
  reset?: true
  orders?: FaultOrder[]
  expire?: true
  /** Answers that are to wait, as ordered, under an id. */
  hold?: FaultOrder & { id: string }
  /** The id of the answers that wait no longer. */
  release?: string
}

/** What a test learns of its world. */
export interface WorldReport {
  requests: LoggedRequest[]
  /** The last code sent to each phone. */
  smsCodes: Record<string, string>
  /** The ids under which answers were or are held back. */
  held: string[]
  /** How many answers have just been let go. */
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
    held: world.holds.filter(({ hasRequests: asked }) => asked).map(({ id }) => id),
    released: world.holds.find(({ id }) => id === release)?.release() ?? 0,
  }
}
