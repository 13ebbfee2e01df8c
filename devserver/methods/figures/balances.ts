/*
 * Lists the balances of partners, one row per partner of the requested types. Names and codes come
 * from the partner records and the amounts from the ledger; the two are joined by partner id
 * before sorting. Only then is one page cut out, so the order and the foot cover the whole
 * filtered list rather than the visible rows.
 */
import { KVS_BASICTYPE_CLIENT } from '@/core/constants'
import type {
  AccountBalanceRow,
  BalanceListParam,
  BalanceSums,
  ListData,
  ListParam,
} from '@/server/contract'
import { money, partnerBalances } from '../../ledger'
import { recordsOf } from '../../records'
import { matchesSearch, pageOf } from '../basic'
import type { Caller } from '../caller'

/**
 * Serves as the default for partners without an entry in the ledger, and its keys decide which
 * columns the foot adds up.
 */
const zeroBalances: BalanceSums = {
  balancesumto: 0,
  receivesumto: 0,
  prereceivesumto: 0,
  payablesumto: 0,
  prepayablesumto: 0,
}
const sumFields = Object.keys(zeroBalances) as (keyof BalanceSums)[]
/**
 * Prepayments do not affect the order: a row with 30 receivable, 20 payable and 500 prepaid ranks
 * by 50.
 */
const totalDebt = (row: BalanceSums) => row.receivesumto + row.payablesumto

/** The debts between partners and the company, the largest first. */
export function balanceList(
  { company }: Caller,
  param: BalanceListParam & ListParam,
): ListData<AccountBalanceRow, BalanceSums> {
  // A partner missing here keeps the zeros, as spreading undefined adds nothing.
  const open = partnerBalances(company)
  const rows = recordsOf(company, KVS_BASICTYPE_CLIENT)
    .filter((partner) => param.clienttypes.includes(Number(partner.clienttype)))
    .filter((partner) => !partner.deleted && matchesSearch(partner, param.searchstr))
    .map(({ id, name, code }) => ({ name, code: String(code), ...zeroBalances, ...open.get(id) }))
    .sort((a, b) => totalDebt(b) - totalDebt(a))

  const total = (name: keyof BalanceSums) => money(rows.reduce((sum, row) => sum + row[name], 0))
  const { detail, foot } = pageOf(rows, param).list
  const totals = Object.fromEntries(
    sumFields.map((name) => [name, total(name)]),
  ) as unknown as BalanceSums
  return { list: { detail, foot: { ...foot, ...totals } } }
}
