import { reactive } from 'vue'
import { S2I, type Stamp } from '@/core/comDriver'
import { BILL_STATE_DRAFT, BILL_STATE_TEMP } from '@/core/constants'
import type {
  Basic,
  BillCard,
  BillEdit,
  BillPlug,
  ReceiveAddress,
  SettleRow,
  VoucherUses,
} from '@/server/contract'
import { getBillCache, type BillCache, type CartItem } from '@/data'
import type { Timestamped } from '@/framework'
import { billKeys, type BillKey } from './billKeys'
import type { AccountRow, GoodsRow } from './rows/row'

/** The value of one field of a bill: a text, a chosen record (such as the customer) or a date. */
export interface BillControl {
  text: string
  /** The chosen record, if the field refers to one. */
  value?: Basic
  /** The time of a date field, or 0 for none. */
  stamp: Stamp
}

export interface BillTotals {
  warequantity: number
  waresumto: number
  taxation: number
  billsumto: number
  paysumto: number
  balancesumto: number
}

/** How much is paid, and into or from which account. */
export interface Payment {
  account: Partial<Basic>
  sumto: number
}

/** A loaded bill that also knows when it was requested. */
export type LoadedBill = BillEdit & { bill: Timestamped }

/** Settings and accounts needed for editing, with the server's time. */
export interface TimedPlug extends BillPlug {
  now: number
  /** How far the server's clock is ahead of the phone's. */
  secondsAhead: number
}

export interface BillParam {
  billtype?: unknown
  billid?: unknown
  /** Whether the new bill starts with the goods from quick entry, the page on which goods are collected for a bill. */
  load_cache?: unknown
}

const emptyControl = (): BillControl => ({ text: '', stamp: 0 })

/** The state of a bill on its page: the loaded data, the input of the user and the totals. */
export class BillState {
  billtype: number
  /** 0 until the bill is saved for the first time. */
  billid: number
  billstate = BILL_STATE_TEMP
  /**
   * The goods collected on the quick entry page, if this bill starts with them. This reference is kept, because another
   * user may sign in while the bill is being saved. `getBillCache` would then return the goods of that user.
   */
  quickEntry?: BillCache
  /** Copies of the goods that were added to this bill from quick entry. After the save, they are removed there. */
  quickEntryLines: CartItem[] = []

  /** The bill as loaded from the server, and in `plug` the settings needed to edit it. Empty until loaded. */
  data: Partial<LoadedBill & { plug: TimedPlug }> = {}
  /** How many loads were started. If several are running, only the response of the latest one is shown. */
  loadCount = 0
  /** The last load has failed. The page then offers a retry. */
  hasLoadFailed = false
  controls = Object.fromEntries(billKeys.map((key) => [key, emptyControl()])) as Record<
    BillKey,
    BillControl
  >
  wares: GoodsRow[] = []
  /**
   * The row to which goods were added last. Each addition sets a new object, so that watchers also notice when goods
   * are added to the same row again.
   */
  latestEntry?: { row: GoodsRow }
  /** The gifts of promotions (their ids) whose data was already requested. It is not requested again. */
  requestedGiftIds: number[] = []
  accounts: AccountRow[] = []
  /** The row or the field because of which the last save was stopped. */
  faulty?: { row?: GoodsRow | AccountRow; key?: BillKey }
  /**
   * The user has chosen another customer since the bill was loaded. Goods that are still loading get the prices for
   * that customer when they are added.
   */
  customerChosen = false
  /** Prices were updated after the user had tapped "save". The bill is not posted before the user has seen them. */
  hasUnseenPrices = false
  payment: Payment[] = []
  /**
   * The text that the button "全额" (pay in full) has put into the payment field. Until the user changes that field, the
   * payment is updated whenever the total of the bill changes.
   */
  fullPaymentText?: string
  settle: SettleRow[] = []
  receive: ReceiveAddress = {}
  card?: BillCard
  vouchers: VoucherUses = { save: [], cash_coupon: [], prefer_coupon: [] }

  totals: BillTotals = {
    warequantity: 0,
    waresumto: 0,
    taxation: 0,
    billsumto: 0,
    paysumto: 0,
    balancesumto: 0,
  }

  constructor({ billtype, billid, load_cache }: BillParam) {
    this.billtype = S2I(billtype)
    this.billid = S2I(billid)
    if (load_cache) this.quickEntry = getBillCache(this.billtype)
    // The page updates when a field of this reactive object changes.
    return reactive(this) as this
  }

  get hasRows() {
    return this.wares.length > 0 || this.accounts.length > 0
  }

  /** The bill has been loaded. Before that, nothing can be edited. */
  get loaded() {
    return !!this.data.bill
  }

  get editable() {
    return this.loaded && [BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
  }

  /** The bill is loaded and can only be viewed. Empty fields then show "无" (none). */
  get isReadOnly() {
    return this.loaded && !this.editable
  }

  /**
   * Whether the buttons for adding rows are shown. A new bill can always be edited, so they are already shown while it
   * is loading.
   */
  get canAddRows() {
    const isLoadingNewBill = !this.loaded && !this.billid
    return this.editable || isLoadingNewBill
  }
}
