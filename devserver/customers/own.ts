import { KVS_BASICTYPE_CARD } from '@/core/constants'
import type { BillCard } from '@/server/contract'
import type { Bill } from '../ledger'
import { Refusal } from '../refusal'
import type { Customer } from './caller'

/** Finds a bill of the customer, optionally of one type. Refuses bills of others. */
export function requireOwnBill(
  { company, client }: Customer,
  id: unknown,
  billtype?: number,
): Bill {
  const bill = company.bills.find((entry) => entry.id === Number(id))
  if (bill?.client_id !== client.id || (billtype && bill.billtype !== billtype))
    throw new Refusal('单据不存在！')
  return bill
}

/** The member cards of a customer. */
export const ownCards = ({ company, client }: Customer) =>
  (company.records[KVS_BASICTYPE_CARD] ?? []).filter(
    ({ client_id, deleted }) => client_id === client.id && !deleted,
  ) as unknown as BillCard[]

export function requireOwnCard(customer: Customer, id: unknown): BillCard {
  const card = ownCards(customer).find((entry) => entry.id === Number(id))
  if (!card) throw new Refusal('会员卡未找到！')
  return card
}
