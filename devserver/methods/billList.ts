/*
 * Builds the bill list for one staff member from the bills of the company and changes nothing in
 * them. The query is first turned into a type list, id filters and a search text; then each bill
 * has to pass all of them and, last, `canList`. What remains is sorted and cut to one page, and
 * names and state texts are looked up for that page alone. `billList` returns the list wrapped as
 * `ListData`, and `getBillList` hands out its inner part.
 */
import { getBillPayName, getBillStateName } from '@/trade'
import { createActionRegistry } from '@/actions/registry'
import { S2S } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { Basic, BillListParam, BillRow, ListData, ListParam } from '@/server/contract'
import { goodsRowsOf, paymentStatus, type Bill } from '../ledger'
import { hasRight, isOwnBill } from '../rights'
import { pageOf } from './basic'
import type { Caller, CallerMethods } from './caller'

/** The rights to open the list of one bill type. */
const listRights = Object.values(createActionRegistry()).filter(
  ({ param }) => param.actiontype === c.ACTION_TYPE_REPORT && param.billtype,
)

/**
 * Whether the caller sees a bill in lists. Own bills need the right to edit their type, others the right to a
 * list that contains them.
 */
function canList(caller: Caller, bill: Bill): boolean {
  const rights = listRights.filter(({ param }) => param.billtype === bill.billtype)
  // The general right depends on the state and not on the type: with the draft right alone, a bill
  // of someone else drops out of view once it is no longer a draft, unless a list right for its
  // type covers it.
  const isDraft = bill.billstate === c.BILL_STATE_DRAFT
  return (
    (isOwnBill(caller, bill) && hasRight(caller, bill.billtype)) ||
    hasRight(caller, isDraft ? c.ACTION_BILL_DRAFT : c.ACTION_BILL_CENTER) ||
    rights.some(({ id }) => hasRight(caller, id))
  )
}

/** The filters of a bill list, each with the values of a bill that it is compared with. */
const filterFields: Partial<
  Record<keyof BillListParam, (bill: Bill, client?: Basic) => unknown[]>
> = {
  // Each entry returns an array even for a single value, so that `billList` can test them all with
  // `includes`: one equal value is enough.
  client_id: ({ client_id }) => [client_id],
  // The area is stored with the client. A bill without a known client yields [undefined], which
  // equals no id, so an area filter leaves it out.
  area_id: (_, client) => [client?.area_id],
  person_id: ({ person_id }) => [person_id],
  branch_id: ({ branch_id }) => [branch_id],
  ware_id: (bill) => goodsRowsOf(bill).map(({ ware_id }) => ware_id),
  // Stores can be set for the whole bill or for one row. A transfer from store 2 to store 5 is
  // therefore found under both ids.
  stock_id: (bill) => [
    bill.stock_in_id,
    bill.stock_out_id,
    ...goodsRowsOf(bill).flatMap((row) => [row.stock_in_id, row.stock_out_id]),
  ],
  position_id: (bill) =>
    goodsRowsOf(bill).flatMap((row) => [row.position_in_id, row.position_out_id]),
}

/** The bills that match a query and that the caller may see, the newest first. */
export function billList(caller: Caller, param: BillListParam & ListParam): ListData<BillRow> {
  const { bills, records } = caller.company
  // The payment state is worked out from the ledger on each call. It needs three fields of the
  // bill only, so it also accepts the page rows below, which have lost `detail` and `settle`.
  const payStateOf = (bill: Pick<Bill, 'id' | 'billsumto' | 'paysumto'>) =>
    paymentStatus(caller.company, bill).paystate
  const clients = new Map(records[c.KVS_BASICTYPE_CLIENT]?.map((client) => [client.id, client]))
  const persons = new Map(records[c.KVS_BASICTYPE_PERSON]?.map(({ id, name }) => [id, name]))
  const { billtype, billtypes = [], billstates = [], paystates = [], payselect } = param
  const { startdate = 0, enddate = Infinity } = param
  // A non-empty `billtypes` wins over `billtype`. If neither is given, [undefined] becomes [NaN]
  // and then [], which means bills of all types.
  const types = (billtypes.length ? billtypes : [billtype]).map(Number).filter(Boolean)
  // A filter that was not sent becomes NaN and fails the test, as 0 does, so it restricts nothing.
  // The text "12" becomes the id 12.
  const filters = Object.entries(filterFields)
    .map(([name, valuesOf]) => ({ id: Number(param[name as 'client_id']), valuesOf }))
    .filter(({ id }) => id > 0)
  // Without a search text this is empty, and since every string includes the empty string,
  // `matchesSearch` then keeps all bills.
  const searchText = (param.searchstr ?? '').trim().toLowerCase()
  const matchesSearch = (bill: Bill, client?: Basic) =>
    [bill.number, bill.summary, bill.memo, client?.name, client?.pinyin].some((text) =>
      S2S(text).toLowerCase().includes(searchText),
    )

  const found = bills.filter((bill) => {
    const client = clients.get(bill.client_id ?? 0)
    // Empty lists and a missing `payselect` do not restrict. `payselect` 1 keeps bills with a
    // `paymode`, any other value except 0 those without one. Both time limits are inclusive.
    return (
      (!types.length || types.includes(bill.billtype)) &&
      (!billstates.length || billstates.includes(bill.billstate)) &&
      (!paystates.length || paystates.includes(payStateOf(bill))) &&
      (!payselect || (payselect === 1) === Boolean(bill.paymode)) &&
      bill.createtime >= startdate &&
      bill.createtime <= enddate &&
      filters.every(({ id, valuesOf }) => valuesOf(bill, client).includes(id)) &&
      matchesSearch(bill, client) &&
      canList(caller, bill)
    )
  })
  // `filter` has made a new array, so sorting does not reorder the stored bills. The id decides
  // between bills of the same time and keeps the page borders stable.
  found.sort((a, b) => b.createtime - a.createtime || b.id - a.id)

  const page = pageOf(found, param)
  const detail = page.list.detail.map(({ detail: _, settle: __, ...bill }) => ({
    ...bill,
    client_name: clients.get(bill.client_id ?? 0)?.name ?? '',
    person_name: persons.get(bill.person_id ?? 0) ?? '',
    billstatename: getBillStateName(bill.billtype, bill.billstate),
    paystate: payStateOf(bill),
    paystatename: getBillPayName(bill.billtype, payStateOf(bill)),
  }))
  return { list: { detail, foot: page.list.foot } }
}

export const billListMethods: CallerMethods = {
  getBillList: (caller, param) => billList(caller, param).list,
}
