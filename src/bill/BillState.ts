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
import type { WithChangeCount } from '@/framework'
import { billKeys, type BillKey } from './billKeys'
import type { AccountRow, GoodsRow } from './rows/row'

/** The content of one field of a bill: a text, a chosen record (such as the customer) or a date. */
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

/** A loaded bill. Its change count lets `shipOnce` notice later shipments of the same order by this client. */
export type LoadedBill = BillEdit & { bill: WithChangeCount }

/** The data needed to edit a bill: settings, accounts and the server's time. */
export interface TimedPlug extends BillPlug {
  now: number
  /** How far the server's clock is ahead of the phone's. */
  serverSecondsAhead: number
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
  /** 0 for a new bill. */
  billid: number
  billstate = BILL_STATE_TEMP
  /**
   * The goods from the quick entry page, if this bill was created from them. Do not use `getBillCache` instead: after
   * another user has signed in, `getBillCache` returns the goods of that user.
   */
  quickEntry?: BillCache
  /** The goods added to this bill from quick entry. The save removes these goods from quick entry. */
  quickEntryLines: CartItem[] = []

  /** The loaded bill, and in `plug` the settings needed to edit a bill. Empty until the bill is loaded. */
  data: Partial<LoadedBill & { plug: TimedPlug }> = {}
  /** Counts the loads, so that only the response to the latest one is shown. */
  loadCount = 0
  /** Whether the last load has failed. The page then offers a retry. */
  hasLoadFailed = false
  controls = Object.fromEntries(billKeys.map((key) => [key, emptyControl()])) as Record<
    BillKey,
    BillControl
  >
  wares: GoodsRow[] = []
  /**
   * The row to which goods were added last by barcode or from the goods picker. Each of these additions sets a new
   * object, so that watchers also notice when goods are added to the same row again.
   */
  latestEntry?: { row: GoodsRow }
  /**
   * The ids of promotion gifts whose data was already requested. While an id is in this list, `calcPromoteData` does
   * not request the gift again.
   */
  requestedGiftIds: number[] = []
  accounts: AccountRow[] = []
  /** The row or field with the error that has stopped the last save. */
  faulty?: { row?: GoodsRow | AccountRow; key?: BillKey }
  /** Whether prices from quick entry are outdated, because the user has changed the customer since loading. */
  customerChosen = false
  /** Whether prices have changed after the user tapped "save". The user must see them before the bill is posted. */
  userMustCheckPrices = false
  /** Whether the bill is being printed, from the tap on "打印" on. */
  isPrinting = false
  payment: Payment[] = []
  /**
   * The full amount that was filled into the payment field, e.g. by the button "全额" (pay in full). As long as the
   * field contains this text, the payment follows the total of the bill.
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

  get loaded() {
    return !!this.data.bill
  }

  get editable() {
    return this.loaded && [BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
  }

  /** Whether the bill is loaded and can only be viewed. Empty fields then show "无" (none). */
  get isReadOnly() {
    return this.loaded && !this.editable
  }

  /** Whether the buttons for adding rows are shown: while the bill can be edited, and while a new bill is loading. */
  get canAddRows() {
    const isLoadingNewBill = !this.loaded && !this.billid
    return this.editable || isLoadingNewBill
  }
}
