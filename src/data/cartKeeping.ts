import { showError, ensureSignedIn } from '@/core/appDriver'
import { createID, getCookie, randString, setCookie } from '@/core/comDriver'
import { EVENT_BILL_CHANGE } from '@/core/constants'
import { NoAnswer, messageOf } from '@/core/http'
import { withTabLock } from '@/core/withTabLock'
import { lxapp } from '@/core/lxapp'
import { setCart } from '@/server'
import type { StoredCart } from '@/server/contract'
import { changesToMerge } from './mergeCarts'
import { Cart, selectedGoods } from './cart'
import { SentOrders, type SentOrder } from './sentOrders'

/** A cart as the device keeps it, with its name on the server. */
interface KeptCart {
  key: string
  data: unknown
  /** The server has it as it stands. */
  held: boolean
  /** Names what was kept last: each change has another. */
  change: string
}

/** How soon a change is sent, and what nobody has answered is tried again. */
const SYNC_DELAY = 2000
const VERSION = '1.01'
const OWNER_KEY = 'cart_owner'
const NOBODY = 0

const storageKeyOf = (company: number, operator: number) => `${company}_${operator || ''}cart`

/**
 * Keeps the client's own cart. It belongs to a company and one of its operators; what is put into it signed out
 * belongs to the device, until somebody signs in. The device keeps each of them, and the server a copy, of which an
 * order is made.
 */
export class CartKeeping {
  readonly cart = new Cart(() => this._onCartChange())
  company = 0
  operator = NOBODY
  serverKey = ''
  isUploaded = true
  changeId?: string
  /** What is ticked in the server's copy, where this tab knows that. */
  uploadedSelection = ''
  _isSyncing = false
  _timer?: ReturnType<typeof setTimeout>

  get storageKey() {
    return storageKeyOf(this.company, this.operator)
  }

  /** What was ordered of this cart. */
  get orders() {
    return new SentOrders(`${this.storageKey}_orders`)
  }

  /** Begins with the cart of who was signed in here last. */
  start() {
    const [company, operator] = (getCookie(OWNER_KEY) as number[] | null) ?? [
      lxapp.tenant_app_id,
      NOBODY,
    ]
    this.openCart(company, operator)
  }

  openCart(company: number, operator: number) {
    clearTimeout(this._timer)
    this.company = company
    this.operator = operator
    setCookie(OWNER_KEY, operator ? [company, operator] : null)
    this._show(this.loadKept(company, operator))
  }

  /** Another tab may have changed the cart. What that one has sent went out under a sign-in of its own. */
  load() {
    const kept = this.loadKept(this.company, this.operator)
    if (!kept || kept.change === this.changeId) return
    this._show(kept)
    this.isUploaded = false
  }

  _show(kept: KeptCart | null) {
    this.serverKey = kept?.key ?? Date.now() + randString(4)
    this.isUploaded = kept?.held ?? true
    this.changeId = kept?.change
    this.uploadedSelection = ''
    this.cart.reset(kept?.data)
  }

  /** Nobody is signed in any more. */
  closeUserCart() {
    if (this.operator) this.openCart(lxapp.tenant_app_id, NOBODY)
  }

  /** What the device keeps of somebody's cart. */
  loadKept(company: number, operator: number) {
    return getCookie(storageKeyOf(company, operator)) as KeptCart | null
  }

  /** The user check has told who is signed in, and what the server keeps of their cart. */
  openUserCart(company: number, operator: number, serverCart?: StoredCart) {
    const { storageKey: place, cart } = this
    const addsDeviceCart = operator && !this.operator && [company, 0].includes(this.company)
    const deviceItems = addsDeviceCart ? cart.rawItems() : []
    const isOtherCart = place !== storageKeyOf(company, operator)
    if (isOtherCart) this.openCart(company, operator)
    // Lines that were ordered have left it. Those of an order without an answer leave it when that is found.
    const usesServerCart =
      this.isUploaded && !this.orders.hasUnconfirmed && Array.isArray(serverCart?.data)
    if (usesServerCart) {
      cart.reset(serverCart!.data)
      this._storeOnDevice()
    }
    if (deviceItems.length) {
      cart.set(changesToMerge(cart, deviceItems))
      setCookie(place, null)
    }
    // An order is made of what this sign-in has stored.
    if (usesServerCart ? isOtherCart : cart.data.length) this.isUploaded = false
    if (!this.isUploaded || this.orders.hasUnconfirmed) void this.sync()
  }

  /** What would be ordered, and whose it is, to be compared. */
  get selection() {
    const lines = selectedGoods(this.cart.rawItems()).flatMap(({ ware, props }) =>
      props.map((line) => [ware.id, line.prop_value_id, line.unitno, line.quantity].join()),
    )
    return [this.storageKey, ...lines.sort()].join(';')
  }

  /** One thing at a time is done with a cart, in all tabs. Who has waited for that may have left. */
  withCartLock<Result>(action: () => Promise<Result>): Promise<Result> {
    const { storageKey: place } = this
    return withTabLock(place, async () => {
      this.assertOwner(place)
      // A tab that was asleep has heard nothing of what others have changed.
      this.load()
      return action()
    })
  }

  /** Stops without a word where the cart of that place is not that of who is signed in. */
  assertOwner(place: string) {
    // After a sign-in nobody knows whose it is until the user check has answered; the server would take it for theirs.
    const isHere = this.operator ? lxapp.operator?.id === this.operator : !getCookie('token')
    if (place !== this.storageKey || !isHere) throw new Error('')
  }

  /** Sends the cart, unless the server has it as it stands. A failure is told, and answered with false. */
  async upload(isAwaited = true): Promise<boolean> {
    clearTimeout(this._timer)
    try {
      await this.withCartLock(async () => {
        while (await this.findUnconfirmedOrder()) lxapp.showTip('上次提交已成功！')
        if (!this.isUploaded) await this.sendCart()
        else this.uploadedSelection = this.selection
      })
      return true
    } catch (error) {
      // Where nobody waits for it, it is tried until somebody answers.
      if (!isAwaited && (error instanceof NoAnswer || this.orders.hasUnconfirmed))
        this._scheduleSync()
      else void showError(messageOf(error as Error))
      return false
    }
  }

  /** The same where nobody waits for it, one at a time. */
  async sync() {
    if (this._isSyncing) return this._scheduleSync()
    this._isSyncing = true
    await this.upload(false)
    this._isSyncing = false
  }

  _scheduleSync() {
    clearTimeout(this._timer)
    this._timer = setTimeout(() => void this.sync(), SYNC_DELAY)
  }

  /**
   * An order without an answer that was made after all. The server makes an order of its copy of the cart: so that is
   * found out before the cart is stored again, or ordered.
   */
  async findUnconfirmedOrder(): Promise<SentOrder | undefined> {
    const { storageKey: place, orders } = this
    const made = await orders.findUnconfirmed().catch((error: Error) => {
      this.assertOwner(place)
      throw new NoAnswer(error.message)
    })
    return made && this.removeOrderedGoods(made, place)
  }

  /** An order was made of the cart at a place: just what was ordered leaves it. */
  removeOrderedGoods(order: SentOrder, place: string) {
    this.assertOwner(place)
    this.orders.store(order)
    this.cart.removeGoods(order.goods)
    void lxapp.event.run(EVENT_BILL_CHANGE)
    return order
  }

  async sendCart() {
    const { serverKey: key, changeId: change, selection: selection } = this
    const { quantity, sumto, retailsumto } = this.cart
    const data = this.cart.rawItems()
    const time = Date.now()
    await setCart(key, { data, quantity, sumto, retailsumto, time, version: VERSION })
    this.uploadedSelection = selection
    if (change !== this.changeId) return
    this.isUploaded = true
    this._storeOnDevice()
  }

  _onCartChange() {
    this.isUploaded = false
    this._storeOnDevice()
    this._scheduleSync()
  }

  _storeOnDevice() {
    this.changeId = createID()
    const { serverKey: key, isUploaded, changeId: change, cart } = this
    setCookie(this.storageKey, {
      key,
      data: cart.rawItems(),
      held: isUploaded,
      change,
    } satisfies KeptCart)
  }
}

export const cartKeeping = new CartKeeping()

/**
 * What comes before an order: asks for a sign-in where there is none, and answers whether the server holds the cart of
 * who is then signed in as it stands.
 */
export async function checkout(): Promise<boolean> {
  if (!(await ensureSignedIn())) return false
  // It may be changed while it is sent.
  do {
    if (!(await cartKeeping.upload())) return false
  } while (!cartKeeping.isUploaded)
  return true
}
