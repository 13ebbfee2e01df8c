/*
 * Loads bills for the form, saves them and moves them from state to state. A new bill starts in
 * `newBill` with id 0, comes back as a packet through `saveBill`, which gives it an id, and is
 * later moved by `changeBillState`. Both of these post to the ledger before they store the bill or
 * its new state, because `post` may refuse. Stored bills are reached by id through `requireBill`,
 * which also checks access.
 */
import { getBillAction } from '@/actions/billActions'
import * as c from '@/core/constants'
import type { BillPacket, BillPlug } from '@/server/contract'
import { logOrderState } from '../customers/journal'
import { cancelPayments } from '../customers/payments'
import {
  accountIdOf,
  checkBill,
  orderProgress,
  postedState,
  isPosted,
  isNumberTaken,
  isWithdrawn,
  bookingRules,
  money,
  nextNumber,
  now,
  post,
  postingsOf,
  settledRows,
  type Bill,
} from '../ledger'
import { Refusal } from '../refusal'
import { requireBillAccess, requireRight } from '../rights'
import type { Company } from '../world'
import type { Caller, CallerMethods } from './caller'

/**
 * Finds a bill for a caller who may access it. The id may arrive as text, hence `Number`. It
 * returns the stored object itself, so a change to the result changes the bill.
 */
export function requireBill(caller: Caller, id: number): Bill {
  const bill = caller.company.bills.find((entry) => entry.id === Number(id))
  if (!bill) throw new Refusal('单据不存在！')
  requireBillAccess(caller, bill)
  return bill
}

/** An empty bill with its number and, if it needs a store, with the main store. */
function newBill({ company, person }: Caller, billtype: number): Bill {
  // The sign chooses the store field: 1 fills `stock_in_id`, 0 or less fills `stock_out_id`. A
  // type without a rule or sign gets neither, as spreading `false` adds nothing.
  const { stockSign } = bookingRules[billtype] ?? {}
  const mainStore = company.records[c.KVS_BASICTYPE_STOCK]?.find(({ ismain }) => ismain)?.id
  const createtime = now()
  // The id 0 marks a bill that is not stored yet. `saveBill` then looks for no old version and
  // draws an id.
  return {
    id: 0,
    billtype,
    billstate: c.BILL_STATE_TEMP,
    number: nextNumber(company, billtype, createtime, person.id),
    createtime,
    paydate: 0,
    defdiscount: 100,
    deftax: 0,
    ...(stockSign === 1 && { stock_in_id: mainStore }),
    ...(stockSign !== undefined && stockSign <= 0 && { stock_out_id: mainStore }),
    warequantity: 0,
    waresumto: 0,
    taxation: 0,
    billsumto: 0,
    paysumto: 0,
    balancesumto: 0,
    detail: [],
    settle: [],
  }
}

const billFormOptions = (company: Company): BillPlug => ({
  now: now(),
  retail_decimal_mode: c.RETIAL_DECIMAL_MODE_NONE,
  retail_cut_mode: 0,
  ACCOUNT_CASH_ID: accountIdOf(company, c.ACCOUNT_TYPE_CASH),
  ACCOUNT_SAVE_ID: accountIdOf(company, c.ACCOUNT_TYPE_SAVE),
  ACCOUNT_CHARGE_ID: accountIdOf(company, c.ACCOUNT_TYPE_CHARGE),
  ACCOUNT_PREFER_ID: accountIdOf(company, c.ACCOUNT_TYPE_PREFER),
  ACCOUNT_CASH_COUPON_ID: accountIdOf(company, c.ACCOUNT_TYPE_CASH_COUPON),
  ACCOUNT_PREFER_COUPON_ID: accountIdOf(company, c.ACCOUNT_TYPE_PREFER_COUPON),
})

/**
 * Converts a bill from the client to a stored bill. Fields that only the server has are taken from the old
 * version.
 */
function billFromPacket(caller: Caller, packet: BillPacket, old?: Bill): Bill {
  // These fields are taken out because a stored bill has them under another name or in another
  // form: `billid` becomes `id`, `expressno` becomes `express_no`, and `card_id` becomes the card
  // record.
  const { billid, card_id, expressno, save, cash_coupon, prefer_coupon, ...fields } = packet
  if (save.length || cash_coupon.length || prefer_coupon.length)
    throw new Refusal('单据中有不存在的记录！')
  const card = caller.company.records[c.KVS_BASICTYPE_CARD]?.find(({ id }) => id === card_id)
  if (card_id && !card) throw new Refusal('会员卡不存在！')
  // The order matters: what follows `fields` overwrites what the client sent, so a packet cannot
  // set the creator, `paymode` or `journal`. In a new bill the creator is the caller.
  return {
    ...fields,
    id: Number(billid),
    creator_id: old?.creator_id ?? caller.person.id,
    creator_name: old?.creator_name ?? caller.person.name,
    creatortype: old?.creatortype ?? c.CREATE_TYPE_PERSON,
    deliverymode: old?.deliverymode,
    paymode: old?.paymode,
    journal: old?.journal,
    express_no: expressno,
    card,
    detail: packet.detail.map((row) => {
      // Row ids count only within the old version. With old rows 7 and 8, a packet with rows 7, 99
      // and one without an id keeps 7 and gives the other two new ids; row 8 is gone.
      const oldRow = row.id ? old?.detail.find(({ id }) => id === row.id) : undefined
      // Sent values win, while fields of the old row that the form does not send survive.
      return { ...oldRow, ...row, id: oldRow?.id ?? caller.world.nextId++ }
    }) as Bill['detail'],
  }
}

function saveBill(caller: Caller, packet: BillPacket): number {
  const { company, world, person } = caller
  const { billid, billtype, billstate } = packet
  requireRight(caller, billtype)
  const old = Number(billid) ? requireBill(caller, billid) : undefined
  // The right was checked for the type in the packet, so the stored bill must have that same type.
  // Otherwise the right to one type would open bills of another.
  if (old && old.billtype !== billtype) throw new Refusal('单据不存在！')
  // Deliveries are only created by shipping an order.
  if (billtype === c.PLQ_OUT_BILLTYPE) throw new Refusal('不支持此类单据！')
  // A bill can be saved only as a draft or directly in the posted state of its type. Other states
  // are reached through `changeBillState`.
  if (![c.BILL_STATE_DRAFT, postedState(billtype)].includes(billstate))
    throw new Refusal('单据状态错误！')
  if (old && old.billstate !== c.BILL_STATE_DRAFT) throw new Refusal('单据已审核，不能修改！')

  // This is a new object, so the old version stays in the list while the checks run. Row ids drawn
  // for a refused bill are not given back, which leaves gaps.
  const bill = billFromPacket(caller, packet, old)
  checkBill(company, bill)
  if (isNumberTaken(company, bill, person.id)) throw new Refusal('单据编号已存在，请更换！')
  // A bill that cannot be posted must not be saved either, so this comes first.
  if (billstate === postedState(billtype)) post(company, bill)
  // Comes after posting, so that a refused order is not logged.
  if (billtype === c.PLQ_ORDER_BILLTYPE) logOrderState(bill, person.name)
  bill.id ||= world.nextId++
  // Both filters are needed: one removes the old version, the other keeps `bill` from appearing
  // twice if it is already in the list.
  company.bills = [...company.bills.filter((entry) => entry !== old && entry !== bill), bill]
  return bill.id
}

/** Changes the state of a saved bill if the step is allowed. Reversing a posted bill needs an extra right. */
function changeBillState(caller: Caller, id: number, billstate: number) {
  const bill = requireBill(caller, id)
  const { company } = caller
  // Deliveries have their own steps (see `setDeliveryState`), and an order that has deliveries cannot be taken back.
  if (bill.order_id || company.bills.some(({ order_id }) => order_id === bill.id))
    throw new Refusal('单据状态错误！')
  // The old and new state form one key: a bill in state 1 that is asked for state 2 gives "1-2".
  // The posted state depends on the bill type, so the case labels are computed too.
  const step = `${bill.billstate}-${billstate}`
  const entry = postedState(bill.billtype)
  switch (step) {
    // If `post` throws, the assignment after the switch is not reached and the bill remains a
    // draft.
    case `${c.BILL_STATE_DRAFT}-${entry}`:
      post(company, bill)
      break
    case `${entry}-${c.BILL_STATE_DRAFT}`:
    case `${entry}-${c.BILL_STATE_RED}`:
      requireRight(caller, getBillAction(bill.billtype, 'uncheck'))
      break
    case `${c.BILL_STATE_DRAFT}-${c.BILL_STATE_CANCEL}`:
      break
    // Also catches a request for the state that the bill already has.
    default:
      throw new Refusal('单据状态错误！')
  }
  bill.billstate = billstate
  // `isWithdrawn` is given only the bill, so the new state must already be set.
  if (isWithdrawn(bill)) cancelPayments(company, bill.id)
  if (bill.billtype === c.PLQ_ORDER_BILLTYPE) logOrderState(bill, caller.person.name)
}

export const billMethods: CallerMethods = {
  getBillEdit(caller, { billtype, billid }) {
    const { company } = caller
    requireRight(caller, Number(billtype))
    const bill = Number(billid) ? requireBill(caller, billid) : newBill(caller, Number(billtype))
    // For a new bill or another type this is 0 or `false`, and spreading either into the result
    // below adds nothing.
    const progress =
      bill.id && bill.billtype === c.PLQ_ORDER_BILLTYPE && orderProgress(company, bill)
    // The result is a copy, so the computed `settle` and progress do not end up in the stored
    // bill.
    return {
      bill: { ...bill, settle: settledRows(company, bill), ...progress },
      plug: billFormOptions(company),
    }
  },
  kvsaSaveBill: saveBill,
  kvsaChangeBillState: (caller, { id, billstate }) => changeBillState(caller, id, billstate),
  getBillData: (caller, { billid }) => requireBill(caller, billid),

  getNumber: ({ company, person }, { type, date }) => nextNumber(company, type, date, person.id),

  /** Returns the id of the previous or next bill of this type, or the given id if there is none. */
  getNextBill(caller, { billtype, billid, next, otherbill }) {
    // Without `otherbill` only the bills of the caller count. Filtering makes a copy, so the sort
    // leaves the stored order alone.
    const bills = caller.company.bills
      .filter((bill) => bill.billtype === billtype)
      .filter((bill) => otherbill || bill.creator_id === caller.person.id)
      .sort((a, b) => a.id - b.id)
    // With ids 3, 8 and 12, the next after 8 is 12 and the previous is 3. Without a `billid`, the
    // previous one is the last, 12, so a new form can step back into the saved bills.
    const neighbour = next
      ? bills.find(({ id }) => id > billid)
      : bills.filter(({ id }) => !billid || id < billid).at(-1)
    return neighbour?.id ?? billid
  },

  getBillAccountDetail(caller, { billid }) {
    const { company } = caller
    const bill = requireBill(caller, billid)
    // Adds up the postings of each account. A bill that is not posted has none and gives an empty
    // result.
    const sums = new Map<number, number>()
    for (const { account_id, sumto } of isPosted(bill) ? postingsOf(company, bill) : [])
      sums.set(account_id, money((sums.get(account_id) ?? 0) + sumto))
    const accounts = company.records[c.KVS_BASICTYPE_ACCOUNT]
    // Accounts appear in the order of their table. One whose postings cancel out, such as 100 and
    // -100, has the sum 0 and is left out.
    return accounts.flatMap(({ id, name }) =>
      sums.get(id) ? [{ name, sumto: sums.get(id)! }] : [],
    )
  },
}
