import { showError, signedIn } from '@/core/appDriver'
import { getCookie, randString, setCookie } from '@/core/comDriver'
import { wordsOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { setCart } from '@/server'
import type { StoredCart } from '@/server/contract'
import { addedUp } from './addedUp'
import { Cart, type OrderedWare } from './cart'

/** A cart as the device keeps it, with its name on the server. */
interface KeptCart {
  key: string
  data: unknown
  /** The server has it as it stands. */
  held: boolean
}

const UPLOAD_DELAY = 2000
const VERSION = '1.01'
const OWNER = 'cart_owner'
const NOBODY = 0

const placeOf = (company: number, operator: number) => `${company}_${operator || ''}cart`
/** Where it is kept what an order was sent of, until the server is known to hold the cart again as it stands. */
const orderOf = (place: string) => `${place}_order`

/**
 * Keeps the client's own cart. It belongs to a company and one of its operators; what is put into it signed out
 * belongs to the device, until somebody signs in. The device keeps each of them, and the server a copy, of which an
 * order is made.
 */
export class CartKeeping {
  readonly cart = new Cart(() => this._changed())
  company = 0
  operator = NOBODY
  key = ''
  held = true
  /** Tells whether the cart is still the one that was sent, or asked after. */
  changes = 0
  /** An order is being made of what the server has of the cart: that stays as it is. */
  ordering = false
  /** What has come of its own orders this client hears by itself. */
  _hasOrdered = false
  _timer?: ReturnType<typeof setTimeout>
  _sending: Promise<unknown> = Promise.resolve()

  get place() {
    return placeOf(this.company, this.operator)
  }

  /** Begins with the cart of who was signed in here last. */
  start() {
    const [company, operator] = (getCookie(OWNER) as number[] | null) ?? [
      lxapp.tenant_app_id,
      NOBODY,
    ]
    this.use(company, operator)
  }

  use(company: number, operator: number) {
    clearTimeout(this._timer)
    this.company = company
    this.operator = operator
    setCookie(OWNER, operator ? [company, operator] : null)
    this._take()
  }

  /** Another tab has changed the cart. What that one has sent went out under a sign-in of its own. */
  load() {
    this._take()
    this.held = false
  }

  _take() {
    const kept = this.keptBy(this.company, this.operator)
    this.key = kept?.key ?? Date.now() + randString(4)
    this.held = kept?.held ?? true
    this.changes++
    this.cart.reset(kept?.data)
  }

  /** Nobody is signed in any more. */
  leave() {
    if (this.operator) this.use(lxapp.tenant_app_id, NOBODY)
  }

  /** What the device keeps of somebody's cart. */
  keptBy(company: number, operator: number) {
    return getCookie(placeOf(company, operator)) as KeptCart | null
  }

  /** The user check has told who is signed in, and what the server keeps of their cart. */
  enter(company: number, operator: number, stored?: StoredCart) {
    const { place, cart } = this
    const isTaken = operator && !this.operator && [company, 0].includes(this.company)
    const picked = isTaken ? cart.plain() : []
    const isNew = place !== placeOf(company, operator)
    if (isNew) this.use(company, operator)
    const isKnown = this.held && Array.isArray(stored?.data)
    if (isKnown) {
      // Lines that were ordered have left it.
      cart.reset(stored!.data)
      this._keep()
    } else this._dropOrdered(stored)
    if (picked.length) {
      cart.set(addedUp(cart, picked))
      setCookie(place, null)
    }
    if (isKnown ? isNew : cart.data.length || !this.held) {
      // An order is made of what this sign-in has stored.
      this.held = false
      void this.upload()
    }
  }

  /** An order of these goods goes out. The client may end before that was answered. */
  order(goods: OrderedWare[]) {
    const lines = goods.map(({ ware: { id }, props }) => ({
      ware: { id },
      props: props.map(({ prop_value_id, unitno, quantity }) => ({
        prop_value_id,
        unitno,
        quantity,
      })),
    }))
    setCookie(orderOf(this.place), lines)
    this._hasOrdered = true
  }

  /** What somebody has ordered here without an answer, before the client was started anew. */
  orderedBy(company: number, operator: number) {
    if (this._hasOrdered) return null
    return getCookie(orderOf(placeOf(company, operator))) as OrderedWare[] | null
  }

  /** What was ordered without an answer has left the server's copy: it leaves this cart too, which was changed since. */
  _dropOrdered(stored?: StoredCart) {
    const ordered = this.orderedBy(this.company, this.operator)
    if (!ordered || !Array.isArray(stored?.data)) return
    const copy = new Cart()
    copy.reset(stored.data)
    const isThere = ({ ware, props }: OrderedWare) =>
      props.some(({ prop_value_id }) => copy.line(ware.id, prop_value_id))
    if (!ordered.some(isThere)) this.takeOut(this.place, ordered)
  }

  /** Takes what was ordered out of the cart that is kept at a place; its owner may have left meanwhile. */
  takeOut(place: string, ordered: OrderedWare[]) {
    setCookie(orderOf(place), null)
    if (place === this.place) return this.cart.takeOut(ordered)
    const kept = getCookie(place) as KeptCart | null
    const cart = new Cart(() => setCookie(place, { ...kept, data: cart.plain() }))
    cart.reset(kept?.data)
    cart.takeOut(ordered)
  }

  /** The page of an order has gone. Until it is known what has become of that, its goods are not stored again. */
  endOrder(known: Promise<unknown>) {
    this.ordering = false
    this._sending = Promise.all([this._sending, known])
    if (!this.held) this._sendSoon()
  }

  /** Sends the cart, unless the server has it as it stands. A failure is told, and answered with false. */
  upload(): Promise<boolean> {
    clearTimeout(this._timer)
    const sent = this._sending.then(() => this.held || this._send())
    this._sending = sent
    return sent
  }

  async _send(): Promise<boolean> {
    if (!this._ownerIsHere()) return false
    const { key, changes } = this
    const { quantity, sumto, retailsumto } = this.cart
    const data = this.cart.plain()
    try {
      const time = Date.now()
      await setCart(key, { data, quantity, sumto, retailsumto, time, version: VERSION })
    } catch (error) {
      void showError(wordsOf(error as Error))
      return false
    }
    if (changes === this.changes) {
      this.held = true
      this._keep()
    }
    return true
  }

  /** After a sign-in nobody knows whose it is until the user check has answered; the server would take it for theirs. */
  _ownerIsHere() {
    return this.operator ? lxapp.operator?.id === this.operator : !getCookie('token')
  }

  _changed() {
    this.changes++
    this.held = false
    this._keep()
    this._sendSoon()
  }

  _sendSoon() {
    clearTimeout(this._timer)
    this._timer = setTimeout(() => void (this.ordering || this.upload()), UPLOAD_DELAY)
  }

  _keep() {
    const { key, held, cart } = this
    setCookie(this.place, { key, data: cart.plain(), held } satisfies KeptCart)
    if (held) setCookie(orderOf(this.place), null)
  }
}

export const cartKeeping = new CartKeeping()

/**
 * What comes before an order: asks for a sign-in where there is none, and answers whether the server holds the cart of
 * who is then signed in as it stands.
 */
export async function checkout(): Promise<boolean> {
  if (!(await signedIn())) return false
  // What was ordered before may still have to leave the cart.
  do {
    if (!(await cartKeeping.upload())) return false
  } while (!cartKeeping.held)
  return true
}
