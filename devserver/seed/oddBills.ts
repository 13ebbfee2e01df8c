/*
 * Fills a company with single examples of less common bills, some posted and some left as drafts.
 * Bills that belong together share their values, so a receipt and the sale it settles name the
 * same customer. The company needs two stores, three plain goods, a card with a known holder and
 * accounts of the types used here before this runs.
 */
import * as c from '@/core/constants'
import type { BillCard } from '@/server/contract'
import { staff } from './staff'
import type { BillWriter } from './writer'

/** Creates bills of the types and states that do not occur in `writeTrade`. */
export function writeOddBills({ company, sell, buy, post, draft, ...writer }: BillWriter) {
  const { partner, account, stores } = writer
  const [main, shop] = stores
  // Goods with SKUs or batches are left out, so the rows below need no more than a ware and a
  // quantity.
  const [plain, second, third] = company.records[c.KVS_BASICTYPE_WARE].filter(
    ({ useprop, uselifeactive }) => !useprop && !uselifeactive,
  )
  const [card] = company.records[c.KVS_BASICTYPE_CARD] as unknown as BillCard[]
  const [cash, bank, weixin] = [
    c.ACCOUNT_TYPE_CASH,
    c.ACCOUNT_TYPE_BANK,
    c.ACCOUNT_TYPE_WEIXIN,
  ].map(account)
  const customer = partner(c.CLIENT_TYPE_CUSTOMER)
  const supplier = partner(c.CLIENT_TYPE_PROVIDER)

  const owed = post(c.KVS_BILLTYPE_SALE, 3, {
    client_id: customer,
    from: main,
    goods: [sell(plain, 20, { taxrate: 13 })],
    prefersumto: 2,
  })
  post(c.KVS_BILLTYPE_GATHER, 2, { client_id: customer, accounts: [[cash, 10]], prefersumto: 1 })
  // The two accounts add up to 5 + 5 = 10, the sum that is set against the sale above. The receipt
  // before this one has no settle and so names no bill.
  draft(c.KVS_BILLTYPE_GATHER, 1, {
    client_id: customer,
    accounts: [
      [cash, 5],
      [weixin, 5],
    ],
    settle: [{ settle_billtype: owed.billtype, settle_bill_id: owed.id, sumto: 10 }],
  })
  post(c.KVS_BILLTYPE_PAY, 2, { client_id: supplier, accounts: [[bank, 3000]] })
  post(c.KVS_BILLTYPE_RECHARGE, 2, { client_id: customer, accounts: [[weixin, 500]] })
  // In expenses and income, accounts says what the money was for and paidFrom names the money
  // account. In receipts and payments, accounts holds the money account itself.
  post(c.KVS_BILLTYPE_EXPENSE, 5, {
    accounts: [[account(c.ACCOUNT_TYPE_EXPEND), 2800]],
    paidFrom: bank,
  })
  post(c.KVS_BILLTYPE_INCOME, 4, {
    accounts: [[account(c.ACCOUNT_TYPE_INCOME), 36.5]],
    paidFrom: cash,
  })
  // The last argument of buy matches the day of the bill: 4 here, 6 for the loss and the gain, 0
  // for the draft purchase.
  post(c.KVS_BILLTYPE_BUY_BACK, 4, { client_id: supplier, from: main, goods: [buy(second, 6, 4)] })
  post(c.KVS_BILLTYPE_LOSE, 6, { from: main, goods: [buy(third, 2, 6)] })
  post(c.KVS_BILLTYPE_GET, 6, { to: shop, goods: [buy(third, 1, 6)] })
  post(c.KVS_BILLTYPE_RETAIL, 1, {
    from: shop,
    goods: [sell(plain, 2)],
    paidFrom: cash,
  })

  // The card gives its holder a discount of 5 percent.
  const holder = company.records[c.KVS_BASICTYPE_CLIENT].find(({ tel }) => tel === card.holdertel)!
  const member = { client_id: holder.id, card }
  const exchange = { ...member, from: main, goods: [sell(second, 1, { price: 0 })] }
  post(c.KVS_BILLTYPE_CARD_CHANGE, 3, exchange)
  draft(c.KVS_BILLTYPE_CARD_CHANGE, 1, exchange)
  // The discount is set on the row itself, in addition to passing the card; 95 is the percentage
  // still paid.
  const memberSale = { ...member, from: shop, goods: [sell(plain, 4, { discount: 95 })] }
  post(c.KVS_BILLTYPE_SALE, 1, { ...memberSale, paidFrom: cash })
  draft(c.KVS_BILLTYPE_SALE, 0, memberSale)

  const sale = { client_id: customer, from: main, goods: [sell(plain, 3), sell(second, 2)] }
  // The sketch carries no state, so it is changed on the finished bill: red on a posted sale,
  // cancelled on a draft.
  post(c.KVS_BILLTYPE_SALE, 1, { ...sale, memo: '开错客户' }).billstate = c.BILL_STATE_RED
  draft(c.KVS_BILLTYPE_SALE, 1, sale).billstate = c.BILL_STATE_CANCEL
  // One draft per staff member, because access differs between one's own bills and those of
  // others.
  for (const creator of Object.values(staff)) draft(c.KVS_BILLTYPE_SALE, 0, { ...sale, creator })
  draft(c.KVS_BILLTYPE_BUY, 0, { client_id: supplier, to: main, goods: [buy(plain, 48, 0)] })
}
