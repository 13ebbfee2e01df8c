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

/** What stands behind one key of a bill: an input, a reference to a record, or a moment. */
export interface BillControl {
  text: string
  /** The chosen record of a reference. */
  value?: Basic
  /** The moment of a date; 0 for none. */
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

/** A payment into or from an account. */
export interface Payment {
  account: Partial<Basic>
  sumto: number
}

/** What the server tells of a bill that is edited. */
export type LoadedBill = BillEdit & { bill: Timestamped }

/** What editing needs, with how many seconds the server's clock is ahead of this phone's. */
export interface TimedPlug extends BillPlug {
  now: number
  secondsAhead: number
}

/** What a bill page is opened with. */
export interface BillParam {
  billtype?: unknown
  billid?: unknown
  /** A new bill takes over what quick entry has collected. */
  load_cache?: unknown
}

const emptyControl = (): BillControl => ({ text: '', stamp: 0 })

/** The bill as its screen draws it. */
export class BillState {
  billtype: number
  /** 0 until the bill is first saved. */
  billid: number
  billstate = BILL_STATE_TEMP
  /** What quick entry has collected for this bill; it stays the same whoever signs in meanwhile. */
  quickEntry?: BillCache
  /** What of it went into the bill. */
  quickEntryLines: CartItem[] = []

  /** The server's record of the bill and what its editing needs; empty until it has come. */
  data: Partial<LoadedBill & { plug: TimedPlug }> = {}
  /** How often it has been loaded; only the last load shows it. */
  loadCount = 0
  /** It could not be loaded; the screen offers another try. */
  hasLoadFailed = false
  controls = Object.fromEntries(billKeys.map((key) => [key, emptyControl()])) as Record<
    BillKey,
    BillControl
  >
  wares: GoodsRow[] = []
  /** Where goods have been picked or scanned into last; a new one each time. */
  latestEntry?: { row: GoodsRow }
  /** The wares of gifts that are due and were asked for. */
  requestedGiftIds: number[] = []
  accounts: AccountRow[] = []
  /** The row or the key that has stopped a save. Each failed save sets a new object. */
  faulty?: { row?: GoodsRow | AccountRow; key?: BillKey }
  /** The operator has chosen who buys: prices that were found follow. */
  customerChosen = false
  /** Prices have changed while a command waited for them: nobody has read the new total. */
  hasUnseenPrices = false
  payment: Payment[] = []
  /** What "全额" has filled in: as long as that stands there, the payment follows the bill. */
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
    return reactive(this) as this
  }

  get hasRows() {
    return this.wares.length + this.accounts.length > 0
  }

  /** The server's record is there. Without it nothing on the screen can be done. */
  get loaded() {
    return !!this.data.bill
  }

  get editable() {
    return this.loaded && [BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
  }

  /** It can only be looked at. What it does not have is said, so that nothing seems to be missing. */
  get finished() {
    return this.loaded && !this.editable
  }

  /** Rows can be added; a new bill shows the way to them before its record has come. */
  get takesRows() {
    return this.editable || !(this.loaded || this.billid)
  }
}
