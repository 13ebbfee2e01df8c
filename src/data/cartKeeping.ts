/**
 * The user's shopping cart. The device stores it, and the server keeps a copy. When the user orders, the server takes
 * the goods from its copy. So the cart must be uploaded before each order.
 *
 * - cartKeeping.ts (this file) decides which user's cart the client shows, and uploads it.
 * - cartOrder.ts sends the order of a checkout page. If the user sends it again, no second order is made.
 * - sentOrders.ts stores the latest sent orders on the device, and looks on the server for those that got no response.
 *
 * What always holds:
 * - A cart belongs to one user of one company. Goods that are added while nobody is signed in belong to the device, and
 *   join the cart of the user who signs in next, unless this user signs in to another company.
 * - Orders and uploads of a cart wait for each other, but for a minute at most (`withCartLock`). If the browser
 *   supports it, they also wait for those in other tabs.
 * - Ordered goods stay in the cart until it is known that the order was made. Then only these goods are removed.
 * - If the result of an order is unknown, the client looks for the order on the server before it uploads or orders the
 *   cart again.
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
import { Cart, selectedGoods, type CartItem } from './cart'
import { SentOrders, type SentOrder } from './sentOrders'

/** A cart as it is stored on the device. Do not rename its fields: users have stored carts. */
interface DeviceCart {
  key: string
  data: unknown
  /** Whether the server has this version of the cart. */
  held: boolean
  /** The id of the last change. A new id shows other tabs that the cart has changed. */
  change: string
}

/** The time between a change of the cart and its upload, and between a failed upload and the next attempt. */
const UPLOAD_DELAY = 2000
const VERSION = '1.01'
const OWNER_KEY = 'cart_owner'
const NOBODY = 0

const storageKeyOf = (company: number, operator: number) => `${company}_${operator || ''}cart`

/** Stores the user's cart on the device and on the server. */
export class CartKeeping {
  readonly cart = new Cart(() => this._onCartChange())
  company = 0
  operator = NOBODY
  /** The key under which the server stores its copy of the cart. The client chooses this key. */
  serverKey = ''
  isUploaded = true
  changeId?: string
  /** The `selectionKey` of the cart when this tab last uploaded it or found it already uploaded; empty if unknown. */
  uploadedSelectionKey = ''
  _isUploading = false
  _timer?: ReturnType<typeof setTimeout>

  get storageKey() {
    return storageKeyOf(this.company, this.operator)
  }

  get orders() {
    return new SentOrders(`${this.storageKey}_orders`)
  }

  /** Opens the last user's cart. If this user has signed out, opens the cart that is used while nobody is signed in. */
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
    this._restoreCart(this.loadDeviceCart(company, operator))
  }

  /**
   * Loads the cart from the device if another tab has changed it. The cart then counts as not uploaded: for an order,
   * the server prefers a cart that was uploaded with the current sign-in, and the other tab may use an older sign-in.
   */
  load() {
    const deviceCart = this.loadDeviceCart(this.company, this.operator)
    const hasChanged = deviceCart && deviceCart.change !== this.changeId
    if (!hasChanged) return
    this._restoreCart(deviceCart)
    this.isUploaded = false
  }

  _restoreCart(deviceCart: DeviceCart | null) {
    this.serverKey = deviceCart?.key ?? Date.now() + randString(4)
    // If no cart is stored, the new cart is empty and needs no upload.
    this.isUploaded = deviceCart?.held ?? true
    this.changeId = deviceCart?.change
    this.uploadedSelectionKey = ''
    this.cart.reset(deviceCart?.data)
  }

  /** Closes the user's cart after a sign-out, and opens the cart that is used while nobody is signed in. */
  closeUserCart() {
    if (this.operator) this.openCart(lxapp.tenant_app_id, NOBODY)
  }

  loadDeviceCart(company: number, operator: number) {
    return getCookie(storageKeyOf(company, operator)) as DeviceCart | null
  }

  /**
   * Opens the cart of the signed-in user, or the device's cart if `operator` is 0. After a sign-in, adds the goods that
   * were put into the cart before. `serverCart` is the server's copy of the opened cart.
   */
  openUserCart(company: number, operator: number, serverCart?: StoredCart) {
    const previousKey = this.storageKey
    const itemsBeforeSignIn = this._itemsBeforeSignIn(company, operator)
    const isOtherCart = previousKey !== storageKeyOf(company, operator)
    if (isOtherCart) this.openCart(company, operator)
    const usesServerCart = this._adoptServerCart(serverCart)
    if (itemsBeforeSignIn.length) this._mergeCart(itemsBeforeSignIn, previousKey)
    // After a sign-in (`isOtherCart`), the cart must be uploaded before an order, even if it came from the server.
    // Goods that did not come from the server must always be uploaded.
    const mustUpload = usesServerCart ? isOtherCart : this.cart.data.length > 0
    if (mustUpload) this.isUploaded = false
    if (!this.isUploaded || this.orders.hasUnconfirmedOrders) void this.uploadInBackground()
  }

  /** Adds the goods of another cart, and then deletes that cart from the device. */
  _mergeCart(items: CartItem[], otherStorageKey: string) {
    const { cart } = this
    cart.change(() => {
      cart.doChange(changesToMerge(cart, items), true)
      // `doChange` selects every changed line. Goods that the user has deselected must not be ordered.
      for (const { ware, props } of items)
        for (const prop of props) if (!prop.selected) cart.doSelect({ ware, prop }, false)
    })
    setCookie(otherStorageKey, null)
  }

  /**
   * The goods that were chosen before a new sign-in. There are none if the user was already signed in, or if the
   * sign-in is for another company.
   */
  _itemsBeforeSignIn(company: number, operator: number): CartItem[] {
    const hasJustSignedIn = this.operator === NOBODY && operator !== NOBODY
    const isSameCompany = this.company === company || this.company === 0
    return hasJustSignedIn && isSameCompany ? this.cart.rawItems() : []
  }

  /**
   * Replaces the cart with the server's copy. Returns false if the cart stays as it is, because the server has no copy
   * or an outdated one.
   */
  _adoptServerCart(serverCart?: StoredCart): boolean {
    const items = serverCart?.data
    if (!Array.isArray(items)) return false
    // The server's copy may lack the latest changes, or already lack ordered goods that the client has yet to remove.
    const isServerCartOutdated = !this.isUploaded || this.orders.hasUnconfirmedOrders
    if (isServerCartOutdated) return false
    this.cart.reset(items)
    this._storeOnDevice()
    return true
  }

  /**
   * A text that identifies the cart and its selected lines. If this text has changed since the checkout page loaded the
   * goods, the order would contain other goods than the page shows.
   */
  get selectionKey() {
    const lineKeys = selectedGoods(this.cart.rawItems()).flatMap(({ ware, props }) =>
      props.map((line) => [ware.id, line.prop_value_id, line.unitno, line.quantity].join()),
    )
    return [this.storageKey, ...lineKeys.sort()].join(';')
  }

  /**
   * Runs an action when the earlier actions on this cart have ended, or after a minute (see `withTabLock`). If the user
   * has changed by then, throws `SilentStop` instead, which ends the command without a message.
   */
  withCartLock<Result>(action: () => Promise<Result>): Promise<Result> {
    const { storageKey } = this
    return withTabLock(storageKey, async () => {
      this.assertOwnerSignedIn(storageKey)
      // Browsers pause tabs in the background, so this tab may have missed changes by other tabs.
      this.load()
      return action()
    })
  }

  /**
   * Throws `SilentStop` if another cart was opened in the meantime, or if the user of this cart has signed out. This
   * error ends the running command without a message.
   */
  assertOwnerSignedIn(storageKey: string) {
    const isStillOpen = storageKey === this.storageKey
    if (!isStillOpen || !this._belongsToUser()) throw new SilentStop()
  }

  /** Whether the cart belongs to the signed-in user or, if nobody is signed in, to nobody. */
  _belongsToUser() {
    if (this.operator) return lxapp.operator?.id === this.operator
    // With a token, somebody has just signed in. The cart becomes theirs when `openUserCart` runs.
    return !getCookie('token')
  }

  /** Uploads the cart if it has changed. If this fails, shows the error and returns false. */
  async uploadCart(): Promise<boolean> {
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
      await this._settleUnconfirmedOrders()
      if (this.isUploaded) this.uploadedSelectionKey = this.selectionKey
      else await this.sendCart()
    })
  }

  /**
   * Uploads the cart in the background. Tries again later if there is no response or another such upload is running.
   */
  async uploadInBackground() {
    if (this._isUploading) {
      this._scheduleUpload()
      return
    }
    this._isUploading = true
    try {
      await this._uploadChanges()
    } catch (error) {
      const mustRetry = error instanceof NoAnswer || this.orders.hasUnconfirmedOrders
      if (mustRetry) this._scheduleUpload()
      else void showError(messageOf(error as Error))
    }
    this._isUploading = false
  }

  _scheduleUpload() {
    clearTimeout(this._timer)
    this._timer = setTimeout(() => void this.uploadInBackground(), UPLOAD_DELAY)
  }

  /** Tells the user about all orders that have succeeded although their response got lost. */
  async _settleUnconfirmedOrders() {
    while (await this.settleUnconfirmedOrder()) lxapp.showTip('上次提交已成功！')
  }

  /**
   * Checks whether the server has made an order that got no response. If so, removes the ordered goods from the cart
   * and returns the order. Call before uploading or ordering the cart, otherwise the same goods could be ordered twice.
   */
  async settleUnconfirmedOrder(): Promise<SentOrder | undefined> {
    const { storageKey, orders } = this
    const order = await orders.findUnconfirmedOrder().catch((error: Error) => {
      // Ends the command without a message if the user has signed out meanwhile.
      this.assertOwnerSignedIn(storageKey)
      // The search has failed, so nobody knows whether the order was made.
      throw new NoAnswer(error.message)
    })
    if (order) this.recordConfirmedOrder(order, storageKey)
    return order
  }

  /**
   * Call when it is known that the server has made an order from the cart `storageKey`. Removes the ordered goods from
   * this cart; goods that were added since then stay.
   */
  recordConfirmedOrder(order: SentOrder, storageKey: string) {
    this.assertOwnerSignedIn(storageKey)
    this.orders.store(order)
    this.cart.removeGoods(order.goods)
    void lxapp.event.run(EVENT_BILL_CHANGE)
  }

  async sendCart() {
    const { serverKey, changeId: changeIdAtStart, selectionKey } = this
    const { quantity, sumto, retailsumto } = this.cart
    const data = this.cart.rawItems()
    const time = Date.now()
    await setCart(serverKey, { data, quantity, sumto, retailsumto, time, version: VERSION })
    this.uploadedSelectionKey = selectionKey
    // If the user has changed the cart during the upload, the cart stays marked as changed, and another upload follows.
    const hasChanged = this.changeId !== changeIdAtStart
    if (hasChanged) return
    this.isUploaded = true
    this._storeOnDevice()
  }

  _onCartChange() {
    this.isUploaded = false
    this._storeOnDevice()
    this._scheduleUpload()
  }

  _storeOnDevice() {
    this.changeId = createID()
    const deviceCart: DeviceCart = {
      key: this.serverKey,
      data: this.cart.rawItems(),
      held: this.isUploaded,
      change: this.changeId,
    }
    setCookie(this.storageKey, deviceCart)
  }
}

export const cartKeeping = new CartKeeping()

/** Prepares an order: asks the user to sign in if needed and uploads the cart. Returns false if either fails. */
export async function checkout(): Promise<boolean> {
  const isSignedIn = await ensureSignedIn()
  if (!isSignedIn) return false
  // If the user changes the cart during the upload, it is uploaded again.
  do {
    const isSuccessful = await cartKeeping.uploadCart()
    if (!isSuccessful) return false
  } while (!cartKeeping.isUploaded)
  return true
}
