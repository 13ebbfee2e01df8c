import type { StoredCart } from '@/server/contract'
import { Refusal } from './refusal'
import type { CartEntry, Session, World } from './world'

const cartOwner = (session?: Session) =>
  session ? [session.kind, session.company.id, session.person.id].join(' ') : ''

/** The cart stored under a key. Only its owner gets it, as others could guess the key. */
export function findCart({ carts }: World, key: string | null, session?: Session) {
  const stored = carts.find((entry) => entry.key === key)
  return stored?.owner === cartOwner(session) ? stored.cart : undefined
}

export function storeCart(world: World, key: string, cart: StoredCart, session?: Session) {
  const owner = cartOwner(session)
  const previous = world.carts.find((entry) => entry.key === key)
  if (previous && previous.owner !== owner) throw new Refusal('购物车属于其他用户！')
  const stored: CartEntry = { key, owner, token: session?.token, cart }
  world.carts = [stored, ...world.carts.filter((entry) => entry !== previous)]
}

/** The cart to make an order from: the one that this sign-in stored last, otherwise the user's latest one. */
export function cartToOrder({ carts }: World, session: Session): CartEntry | undefined {
  const own = carts.filter(({ owner }) => owner === cartOwner(session))
  return own.find(({ token }) => token === session.token) ?? own[0]
}
