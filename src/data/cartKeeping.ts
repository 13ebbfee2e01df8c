/**
 * The client's own shopping cart. The device stores it, and the server keeps a copy. The server makes orders of its
 * copy, not of what the client sends with the order.
 *
 * - cartKeeping.ts (this file) decides whose cart is open and uploads it.
 * - cartOrder.ts sends the order of a page, and makes sure that it is made only once.
 * - sentOrders.ts stores the sent orders on the device until their result is known.
 *
 * What always holds:
 * - A cart belongs to one user of one company. Goods that are added while nobody is signed in belong to the device, and
 *   join the cart of the user who signs in next.
 * - All tabs together do only one thing at a time with a cart (`withCartLock`).
 * - Ordered goods stay in the cart until it is known that the order was made. Then only these goods are removed.
 * - While the result of an order is unknown, the order is looked for on the server before the cart is uploaded or
 *   ordered again.
 */

import { showError, ensureSignedIn } from '@/core/appDriver'
import { createID, getCookie, randString, setCookie } from '@/core/comDriver'
import { EVENT_BILL_CHANGE } from '@/core/constants'
import { NoAnswer, SilentStop, messageOf } from '@/core/http'
import { withTabLock } from '@/core/withTabLock'
import { lxapp } from '@/core/lxapp'
import { setCart } from '@/server'
import type { StoredCart } from '@/server/contract'
import { changesToMerge } from './mergeCarts'
import { Cart, selectedGoods } from './cart'
import { SentOrders, type SentOrder } from './sentOrders'

/** A cart as it is stored on the device. The names of its fields must stay: users have stored carts. */
interface KeptCart {
  key: string
  data: unknown
  /** Whether the server has this version of the cart. */
  held: boolean
  /** A new id for each change. Tells a tab whether another tab has changed the cart. */
  change: string
}

/** How long after a change the cart is uploaded, and how long after a failed upload it is tried again. */
const SYNC_DELAY = 2000
const VERSION = '1.01'
const OWNER_KEY = 'cart_owner'
const NOBODY = 0

const storageKeyOf = (company: number, operator: number) => `${company}_${operator || ''}cart`

/** The client's own cart, on the device and on the server. */
export class CartKeeping {
  readonly cart = new Cart(() => this._onCartChange())
  company = 0
  operator = NOBODY
  /** Identifies the server's copy of the cart. */
  serverKey = ''
  isUploaded = true
  changeId?: string
  /** The value of `selection` when this tab last uploaded the cart; empty if unknown. */
  uploadedSelection = ''
  _isSyncing = false
  _timer?: ReturnType<typeof setTimeout>

  get storageKey() {
    return storageKeyOf(this.company, this.operator)
  }

  /** The orders that were sent from this cart. */
  get orders() {
    return new SentOrders(`${this.storageKey}_orders`)
  }

  /** Opens the cart of the user who was signed in last on this device. */
  openLastCart() {
    const lastOwner = getCookie(OWNER_KEY) as [company: number, operator: number] | null
    const [company, operator] = lastOwner ?? [lxapp.tenant_app_id, NOBODY]
    this.openCart(company, operator)
  }

  openCart(company: number, operator: number) {
    clearTimeout(this._timer)
    this.company = company
    this.operator = operator
    setCookie(OWNER_KEY, operator ? [company, operator] : null)
    this._show(this.loadKept(company, operator))
  }

  /**
   * Loads the stored cart if another tab has changed it. It then counts as not uploaded: the other tab may have
   * uploaded it with another sign-in.
   */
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

  /** Call after a sign-out. Opens the cart of the device. */
  closeUserCart() {
    if (this.operator) this.openCart(lxapp.tenant_app_id, NOBODY)
  }

  /** The stored cart of a user, or null. */
  loadKept(company: number, operator: number) {
    return getCookie(storageKeyOf(company, operator)) as KeptCart | null
  }

  /** Call after each user check, with the cart that the server has for the signed-in user. */
  openUserCart(company: number, operator: number, serverCart?: StoredCart) {
    const { storageKey, cart } = this
    const isOtherCart = storageKey !== storageKeyOf(company, operator)
    const isSameCompany = this.company === company || this.company === 0
    const hasJustSignedIn = this.operator === NOBODY && operator !== NOBODY
    const itemsBeforeSignIn = hasJustSignedIn && isSameCompany ? cart.rawItems() : []
    if (isOtherCart) this.openCart(company, operator)
    // While an order is unconfirmed, the server's copy may still contain the ordered goods.
    const canUseServerCart = this.isUploaded && !this.orders.hasUnconfirmed
    const serverItems = canUseServerCart ? serverCart?.data : undefined
    const usesServerCart = Array.isArray(serverItems)
    if (usesServerCart) {
      cart.reset(serverItems)
      this._storeOnDevice()
    }
    if (itemsBeforeSignIn.length) {
      cart.set(changesToMerge(cart, itemsBeforeSignIn))
      setCookie(storageKey, null)
    }
    // The server makes orders of the cart that was uploaded with the current sign-in, so after a sign-in the cart is
    // uploaded again.
    const mustUpload = usesServerCart ? isOtherCart : cart.data.length > 0
    if (mustUpload) this.isUploaded = false
    if (!this.isUploaded || this.orders.hasUnconfirmed) void this.sync()
  }

  /** Identifies the cart and its selected lines, to compare what would be ordered. */
  get selection() {
    const lines = selectedGoods(this.cart.rawItems()).flatMap(({ ware, props }) =>
      props.map((line) => [ware.id, line.prop_value_id, line.unitno, line.quantity].join()),
    )
    return [this.storageKey, ...lines.sort()].join(';')
  }

  /**
   * Runs an action while no other tab or call uses this cart. Fails without a message if somebody else has signed in
   * while the action was waiting.
   */
  withCartLock<Result>(action: () => Promise<Result>): Promise<Result> {
    const { storageKey } = this
    return withTabLock(storageKey, async () => {
      this.assertOwner(storageKey)
      // A tab that was asleep has missed the changes of other tabs.
      this.load()
      return action()
    })
  }

  /** Throws a `SilentStop` if the cart with this key is not open, or not that of the signed-in user. */
  assertOwner(storageKey: string) {
    const isOpen = storageKey === this.storageKey
    // Nobody's cart may only be used without a sign-in (`token`). Right after a sign-in, the client does not know the
    // user yet, but the server would already store the cart as theirs.
    const isOwnerHere = this.operator ? lxapp.operator?.id === this.operator : !getCookie('token')
    if (!isOpen || !isOwnerHere) throw new SilentStop()
  }

  /** Uploads the cart if it has changed. Returns false after a failure, which is shown. */
  async upload(): Promise<boolean> {
    try {
      await this._uploadChanges()
      return true
    } catch (error) {
      void showError(messageOf(error as Error))
      return false
    }
  }

  async _uploadChanges() {
    clearTimeout(this._timer)
    await this.withCartLock(async () => {
      while (await this.findUnconfirmedOrder()) lxapp.showTip('上次提交已成功！')
      if (!this.isUploaded) await this.sendCart()
      else this.uploadedSelection = this.selection
    })
  }

  /**
   * Uploads the cart in the background. An upload without a response is repeated until there is one. If another
   * background upload is running, this one follows later.
   */
  async sync() {
    if (this._isSyncing) return this._scheduleSync()
    this._isSyncing = true
    try {
      await this._uploadChanges()
    } catch (error) {
      const isUnconfirmed = error instanceof NoAnswer || this.orders.hasUnconfirmed
      if (isUnconfirmed) this._scheduleSync()
      else void showError(messageOf(error as Error))
    }
    this._isSyncing = false
  }

  _scheduleSync() {
    clearTimeout(this._timer)
    this._timer = setTimeout(() => void this.sync(), SYNC_DELAY)
  }

  /**
   * Looks for an unconfirmed order on the server. If it was made, its goods are removed from the cart. Must be called
   * before the cart is uploaded or ordered again, since the server makes orders of its copy.
   */
  async findUnconfirmedOrder(): Promise<SentOrder | undefined> {
    const { storageKey, orders } = this
    const order = await orders.findUnconfirmed().catch((error: Error) => {
      this.assertOwner(storageKey)
      throw new NoAnswer(error.message)
    })
    if (order) this.confirmOrder(order, storageKey)
    return order
  }

  /** Call when the server has made an order of the cart with this key. Removes just the ordered goods from the cart. */
  confirmOrder(order: SentOrder, storageKey: string) {
    this.assertOwner(storageKey)
    this.orders.store(order)
    this.cart.removeGoods(order.goods)
    void lxapp.event.run(EVENT_BILL_CHANGE)
  }

  async sendCart() {
    const { serverKey, changeId, selection } = this
    const { quantity, sumto, retailsumto } = this.cart
    const data = this.cart.rawItems()
    const time = Date.now()
    await setCart(serverKey, { data, quantity, sumto, retailsumto, time, version: VERSION })
    this.uploadedSelection = selection
    // If the user has changed the cart during the upload, another upload follows.
    const hasChanged = changeId !== this.changeId
    if (hasChanged) return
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
    const kept: KeptCart = {
      key: this.serverKey,
      data: this.cart.rawItems(),
      held: this.isUploaded,
      change: this.changeId,
    }
    setCookie(this.storageKey, kept)
  }
}

export const cartKeeping = new CartKeeping()

/** Prepares an order: asks the user to sign in if needed and uploads the cart. Returns false if either fails. */
export async function checkout(): Promise<boolean> {
  if (!(await ensureSignedIn())) return false
  // If the user changes the cart during the upload, it is uploaded again.
  do {
    const isSuccessful = await cartKeeping.upload()
    if (!isSuccessful) return false
  } while (!cartKeeping.isUploaded)
  return true
}
