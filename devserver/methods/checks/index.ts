/*
 * Stores stock checks and finishes them against the books. A draft can be saved again and again;
 * `kvsaOverCheck` then books the differences and closes it, after which `requireDraftCheck`
 * refuses further changes. The booked stock of a draft is computed anew each time it is opened,
 * whereas a finished check shows the figures stored when it was closed.
 */
import * as c from '@/core/constants'
import type {
  BillListParam,
  CheckListRow,
  CheckPacket,
  ListData,
  ListParam,
} from '@/server/contract'
import { bookedStock, nextNumber, now, bookedQuantity } from '../../ledger'
import { Refusal } from '../../refusal'
import { requireRight } from '../../rights'
import type { Check, Company } from '../../world'
import { pageOf } from '../basic'
import type { Caller, CallerMethods } from '../caller'
import { batchesOf, stockIn, recordName, withWare } from './check'
import { bookDifferences } from './finish'
import { stockList } from './stockList'

/**
 * Checks no rights, so the caller must call `requireRight` first, as the methods below do.
 */
function requireCheck({ company }: Caller, id: unknown): Check {
  const check = company.checks.find((entry) => entry.id === Number(id))
  if (!check) throw new Refusal('单据不存在！')
  return check
}

/**
 * Guards everything that changes a check. `getCheckEdit` uses `requireCheck` instead, since
 * finished checks may still be viewed.
 */
function requireDraftCheck(caller: Caller, id: unknown): Check {
  const check = requireCheck(caller, id)
  if (check.billstate !== c.BILL_STATE_DRAFT) throw new Refusal('单据已审核，不能修改！')
  return check
}

/** Adds to each row what the books have in stock at this moment. */
function withBookedStock(company: Company, rows: Check['detail']): Check['detail'] {
  // Covers all stores and is read once for all rows. The rows returned are copies, so the stored
  // check changes only if the caller stores them.
  const stock = stockIn(company)
  return rows.map((row) => ({
    ...row,
    stock_quantity: bookedQuantity(stock, row, rows),
    stock_batch: batchesOf(company, bookedStock(stock, row, rows)),
  }))
}

function saveCheck(caller: Caller, { billid, ...packet }: CheckPacket) {
  const { company, world, person } = caller
  requireRight(caller, c.ACTION_STOCK_CHECK_EDIT)
  const old = Number(billid) ? requireDraftCheck(caller, billid) : undefined
  if (!packet.detail.length) throw new Refusal('请输入盘点数据！')
  // The goods record that came with each row is dropped and only `ware_id` stays. `withWare` looks
  // the goods up again on opening, so their current data is shown.
  const detail = packet.detail.map(({ ware: _, ...row }) => row)
  // Refuses goods that no longer exist: the check could not be opened again.
  for (const row of detail) withWare(company, row)
  // The old version is left out of the comparison, as it normally has the same number.
  if (company.checks.some((check) => check !== old && check.number === packet.number))
    throw new Refusal('单据编号已存在，请更换！')
  // The id and creator of an existing check outlast edits by others. `result` stays empty until
  // the check is finished.
  const check: Check = {
    ...packet,
    id: old?.id ?? world.nextId++,
    createtime: packet.createtime ?? now(),
    creator_id: old?.creator_id ?? person.id,
    creator_name: old?.creator_name ?? person.name,
    detail,
    result: [],
  }
  company.checks = [...company.checks.filter((entry) => entry !== old), check]
  return { bill_id: check.id, number: check.number }
}

/** The list of checks, the newest first. */
function checkList(caller: Caller, param: BillListParam & ListParam): ListData<CheckListRow> {
  requireRight(caller, c.ACTION_STOCK_CHECK_LIST)
  // Missing limits leave the period open, and `stock_id` 0 or none means all stores.
  const { startdate = 0, enddate = Infinity, stock_id } = param
  const searchText = (param.searchstr ?? '').trim().toLowerCase()
  const found = caller.company.checks
    .filter(({ createtime }) => createtime >= startdate && createtime <= enddate)
    .filter((check) => !stock_id || check.stock_id === stock_id)
    .filter(({ number }) => number.toLowerCase().includes(searchText))
    .sort((a, b) => b.createtime - a.createtime || b.id - a.id)
  const { detail, foot } = pageOf(found, param).list
  // The counted rows are not needed in the list, so they are removed after paging.
  return { list: { detail: detail.map(({ detail: _, ...check }) => check), foot } }
}

export const checkSources = { checklist: checkList, stockcheck: stockList }

export const checkMethods: CallerMethods = {
  getCheckEdit(caller, { billid }) {
    requireRight(caller, c.ACTION_STOCK_CHECK_EDIT)
    const { company, person } = caller
    // Nothing is stored for a new check. It gets id 0, which `saveCheck` reads as new.
    if (!Number(billid)) {
      const [billtype, createtime] = [c.KVS_BILLTYPE_CHECK, now()]
      const number = nextNumber(company, billtype, createtime, person.id)
      return { bill: { id: 0, number, billtype, billstate: c.BILL_STATE_TEMP, createtime } }
    }
    const check = requireCheck(caller, billid)
    const isOpen = check.billstate === c.BILL_STATE_DRAFT
    // A draft is compared with the stock of this moment. For a finished check that would mislead,
    // because its differences are already booked.
    const rows = isOpen ? withBookedStock(company, check.detail) : check.detail
    const stock = { name: recordName(company, c.KVS_BASICTYPE_STOCK, check.stock_id) }
    return { bill: { ...check, stock, detail: rows.map((row) => withWare(company, row)) } }
  },

  kvsaSaveCheck: saveCheck,

  /** Finishes a check. It keeps the booked stock that the count was compared with. */
  kvsaOverCheck(caller, { billid }) {
    requireRight(caller, c.ACTION_STOCK_CHECK_EDIT)
    const check = requireDraftCheck(caller, billid)
    // Must come before the differences are booked, because booking changes the stock. With 10 in
    // the books and 8 counted, 10 is kept here and 2 are booked as missing; read afterwards, the
    // books would show 8 and the difference would be lost.
    const detail = withBookedStock(caller.company, check.detail)
    // Gives an empty list if count and books agree. If booking is refused, the error leaves the
    // method before the check is changed, so it stays a draft.
    const result = bookDifferences(caller, check).map(({ id, number, billtype }) => ({
      id,
      number,
      billtype,
    }))
    Object.assign(check, { detail, result, billstate: c.BILL_STATE_OVER })
  },

  getCheckList: (caller, param) => checkList(caller, param).list,
}
