import { getBillPreferDir } from '@/trade'
import * as c from '@/core/constants'
import type { Company } from '../world'
import { goodsRowsOf, isPosted, bookingRules, moneyRowsOf, type Bill } from './bill'
import { money } from './money'

/** One side of an account entry: the amount that is added to an account, or taken from it if below 0. */
export interface Posting {
  account_id: number
  client_id: number
  sumto: number
}

/** The id of the company's first account of a type, or 0. */
export const accountIdOf = ({ records }: Company, accounttype: number) =>
  records[c.KVS_BASICTYPE_ACCOUNT]?.find((account) => account.accounttype === accounttype)?.id ?? 0

const suppliers = [c.CLIENT_TYPE_PROVIDER, c.CLIENT_TYPE_EXPRESS]

/** The account for the debts of a partner: payable for suppliers and carriers, receivable for all others. */
function debtAccountId(company: Company, client_id: number): number {
  const client = company.records[c.KVS_BASICTYPE_CLIENT]?.find(({ id }) => id === client_id)
  const buysFrom = suppliers.includes(Number(client?.clienttype))
  return accountIdOf(company, buysFrom ? c.ACCOUNT_TYPE_PAYABLE : c.ACCOUNT_TYPE_RECEIVE)
}

/** The account entries that a bill makes when it is posted. */
export function postingsOf(company: Company, bill: Bill): Posting[] {
  const {
    debtSign = 0,
    stockSign = 0,
    priceAccount = 0,
    costAccount = 0,
    debtAccount,
    addsFreight,
  } = bookingRules[bill.billtype] ?? {}
  const partner = bill.client_id ?? 0
  const postings: Posting[] = []
  const addEntry = (to: number, from: number, sumto: number, client_id = partner) => {
    if (!sumto) return
    postings.push({ account_id: to, client_id, sumto })
    postings.push({ account_id: from, client_id, sumto: -sumto })
  }
  const ownAccount = (accounttype: number) => accountIdOf(company, accounttype)
  const partnerAccount = debtAccount ? ownAccount(debtAccount) : debtAccountId(company, partner)

  for (const { discountsumto, taxation, costsumto = 0 } of goodsRowsOf(bill)) {
    addEntry(partnerAccount, ownAccount(priceAccount), debtSign * discountsumto)
    addEntry(partnerAccount, ownAccount(c.ACCOUNT_TYPE_TAX), debtSign * taxation)
    addEntry(ownAccount(c.ACCOUNT_TYPE_STOCK_WARE), ownAccount(costAccount), stockSign * costsumto)
  }
  const signs: Record<number, number> = {
    [c.BILL_ORIENTATION_ACCOUNT]: debtSign,
    [c.BILL_ORIENTATION_CHARGE]: debtSign,
    [c.BILL_ORIENTATION_PREFER]: debtSign * getBillPreferDir(bill.billtype),
    [c.BILL_ORIENTATION_PAYMENT]: -debtSign,
  }
  for (const { orientation, account_id, sumto, client_id } of moneyRowsOf(bill))
    if (orientation === c.BILL_ORIENTATION_EXPRESS_PAYMENT)
      addEntry(debtAccountId(company, client_id!), account_id, sumto, client_id)
    else addEntry(partnerAccount, account_id, signs[orientation] * sumto)

  const { express_id = 0, expresssumto = 0 } = bill
  if (addsFreight) addEntry(partnerAccount, ownAccount(c.ACCOUNT_TYPE_EXPRESS), expresssumto)
  else if (express_id)
    addEntry(
      ownAccount(c.ACCOUNT_TYPE_EXPRESS),
      debtAccountId(company, express_id),
      expresssumto,
      express_id,
    )
  return postings
}

/** The account entries of all posted bills. */
export const allPostings = (company: Company) =>
  company.bills.filter(isPosted).flatMap((bill) => postingsOf(company, bill))

/** The balance of each account, by its id. */
export function accountBalances(company: Company): Map<number, number> {
  const balances = new Map<number, number>()
  for (const { account_id, sumto } of allPostings(company))
    balances.set(account_id, money((balances.get(account_id) ?? 0) + sumto))
  return balances
}

/** The debts between the company and a partner, and what each side has paid in advance. */
export interface PartnerBalance {
  receivesumto: number
  prereceivesumto: number
  payablesumto: number
  prepayablesumto: number
  /** Money that the partner has topped up and not spent yet. */
  balancesumto: number
}

/**
 * Makes both amounts positive: an overpaid debt becomes an advance payment, and an overdrawn advance payment
 * becomes a debt.
 */
function splitPrepaid(owed: number, prepaid: number): [owed: number, ahead: number] {
  if (owed < 0) [owed, prepaid] = [0, prepaid - owed]
  if (prepaid < 0) [owed, prepaid] = [owed - prepaid, 0]
  return [money(owed), money(prepaid)]
}

export function partnerBalances(company: Company): Map<number, PartnerBalance> {
  const sums = new Map<string, number>()
  const partners = new Set<number>()
  for (const { account_id, client_id, sumto } of allPostings(company)) {
    const key = `${client_id}|${account_id}`
    sums.set(key, (sums.get(key) ?? 0) + sumto)
    partners.add(client_id)
  }
  const sumOn = (client_id: number, accounttype: number) =>
    sums.get(`${client_id}|${accountIdOf(company, accounttype)}`) ?? 0

  return new Map(
    [...partners].map((id) => {
      const [receivesumto, prereceivesumto] = splitPrepaid(
        sumOn(id, c.ACCOUNT_TYPE_RECEIVE),
        -sumOn(id, c.ACCOUNT_TYPE_PRE_RECEIVE),
      )
      const [payablesumto, prepayablesumto] = splitPrepaid(
        -sumOn(id, c.ACCOUNT_TYPE_PAYABLE),
        sumOn(id, c.ACCOUNT_TYPE_PRE_PAYABLE),
      )
      const balancesumto = money(-sumOn(id, c.ACCOUNT_TYPE_CLIENT_BALANCE))
      const balance = { receivesumto, prereceivesumto, payablesumto, prepayablesumto, balancesumto }
      return [id, balance]
    }),
  )
}
