/*
 * Serves the customer's wallet: cards with their points and balance changes, stored value cards,
 * cash coupons and discount coupons. Points are not kept as a total; `changesOf` merges posted
 * top-up bills with the changes recorded in the shop, and `sumOfChanges` adds them up for the card
 * details and the history pages. Items are narrowed to the signed-in client before they are
 * searched, so an unknown id gives an empty list. `walletSources` also answers visitors without a
 * sign-in, while the other sources and methods need a customer.
 */
import { S2I, S2S } from '@/core/comDriver'
import * as c from '@/core/constants'
import type {
  Basic,
  BillCard,
  CardLogParam,
  CardPackage,
  ListParam,
  SaveTier,
} from '@/server/contract'
import { isPosted, money, type Bill } from '../ledger'
import { pageOf } from '../methods/basic'
import type { Customer, CustomerMethods, SourcesFor, Visitor } from './caller'
import { couponsOf, couponTypeOf, isUnused } from './coupons'
import { requireOwnCard, ownCards } from './own'
import type { CardChange } from './shop'
import { balanceOf } from './user'

/**
 * A company may have no card types at all. The empty list spares the callers a test.
 */
const cardTypes = ({ company }: Customer) => company.records[c.KVS_BASICTYPE_CARD_TYPE] ?? []

/** The type of a card. Without a card, the first card type of the company. */
const cardTypeOf = (customer: Customer, card?: BillCard): Basic | undefined => {
  // Only a missing card falls back to the first type. A card whose type is no longer in the
  // records gives undefined, so callers have to cope with that.
  const types = cardTypes(customer)
  return card ? types.find(({ id }) => id === card.cardtype?.id) : types[0]
}

/**
 * The top-up offers of the card's type, or an empty list if there is no type or it has none.
 */
export const saveTiers = (customer: Customer, card?: BillCard) =>
  (cardTypeOf(customer, card)?.save ?? []) as SaveTier[]

/** The fields of a card that its holder may see. */
function cardDetails(customer: Customer, card: BillCard): BillCard {
  // The points below are summed up from the changes at each call, so they match the total in the
  // history of the same card.
  const type = cardTypeOf(customer, card)
  const { id, name, holdername, holdertel, startdate, enddate, state } = card
  return {
    ...{ id, name, holdername, holdertel, startdate, enddate, state },
    currentpoint: sumOfChanges(changesOf(customer, card.id), 'point'),
    card_type_name: type?.name,
    card_type: { name: S2S(type?.name) },
    cardtype: {
      id: type?.id ?? 0,
      name: type?.name,
      covercolor: S2S(type?.covercolor),
      right: card.cardtype?.right,
    },
  }
}

/** All changes of a card's points and balance, including posted top-ups, the newest first. */
function changesOf({ company, client }: Customer, card_id: number): CardChange[] {
  // Both halves of the list are filtered by client as well as by card. This matters for a
  // `card_id` of 0, for which `changesPage` makes no ownership test.
  const client_id = client.id
  const isTopUp = (bill: Bill) =>
    bill.billtype === c.KVS_BILLTYPE_SAVE_RECHARGE &&
    bill.client_id === client_id &&
    S2I(bill.card?.id) === card_id &&
    isPosted(bill)
  // A top-up is brought into the form of a card change. Its bill total becomes `sumto`, and its 0
  // points keep it out of the history of points.
  const topUps = company.bills.filter(isTopUp).map(({ createtime, billsumto: sumto }) => ({
    card_id,
    client_id,
    createtime,
    point: 0,
    sumto,
  }))
  const others = company.shop.cardChanges.filter(
    (change) => change.card_id === card_id && change.client_id === client_id,
  )
  // The spread makes a new array, so sorting does not reorder `cardChanges` of the shop.
  return [...topUps, ...others].sort((a, b) => b.createtime - a.createtime)
}

/**
 * Starts from 0, so a card without changes has the sum 0.
 */
const sumOfChanges = (changes: CardChange[], field: 'point' | 'sumto') =>
  money(changes.reduce((sum, change) => sum + change[field], 0))

/** One page of the changes of points or of the balance, and the sum of all of them. */
function changesPage(
  customer: Customer,
  param: CardLogParam & ListParam,
  field: 'point' | 'sumto',
) {
  // Changes that are 0 in the chosen field are dropped before paging, so they take up no rows. The
  // sum covers all remaining changes, not just this page: points of 50, -20 and 0 give two rows
  // and the sum 30, even if a page holds one row.
  const card_id = S2I(param.card_id)
  if (card_id) requireOwnCard(customer, card_id)
  const all = changesOf(customer, card_id).filter((change) => change[field])
  return { ...pageOf(all, param).list, sum: sumOfChanges(all, field) }
}

const LOGO = `/api/picture/205/${encodeURIComponent('店')}.svg`

const belongsTo =
  ({ client }: Customer) =>
  (item: { client_id: number }) =>
    item.client_id === client.id

function packageOf(customer: Customer): CardPackage['detail'] {
  const { company } = customer
  const { shop } = company
  // Brings four kinds of items into one form. `type` has to go along with `id`, because it tells
  // the client which kind of item the id refers to.
  const item = (type: number, id: number, typename: string, code: string, covercolor: string) => ({
    type,
    data: { id, typename, code, covercolor, cover_url: '', logo_url: LOGO },
  })
  return [
    ...ownCards(customer).map((card) => {
      const { id, name, cardtype } = cardDetails(customer, card)
      return item(c.CONSUMER_TYPE_CARD, id, S2S(cardtype?.name), name, S2S(cardtype?.covercolor))
    }),
    ...shop.storedValueCards
      .filter(belongsTo(customer))
      .map(({ id, name }) => item(c.CONSUMER_TYPE_SAVE, id, '储值卡', name, '#0a78a3')),
    ...shop.cashCoupons
      .filter(belongsTo(customer))
      .map(({ id, name }) => item(c.CONSUMER_TYPE_CASH_COUPON, id, '代金券', name, '#b5500a')),
    ...couponsOf(customer)
      .filter((coupon) => isUnused(company, coupon))
      .map((coupon) => {
        // Used coupons are already filtered out, but expired ones stay in the list and only get a
        // grey colour.
        const { name, state } = couponTypeOf(customer, coupon)
        const color = state === c.PREFER_COUPON_TYPE_STATE_EXPIRE ? '#646e7b' : '#b5344f'
        return item(c.CONSUMER_TYPE_PREFER_COUPON, coupon.id, name, coupon.number, color)
      }),
  ]
}

/**
 * Narrows the type for the sources below. Only `client` is tested, so whoever builds a `Visitor`
 * has to set `person` together with it.
 */
const isSignedIn = (visitor: Visitor): visitor is Customer => !!visitor.client

/** Data sources of the customer's own tab. It is empty for visitors who are not signed in. */
export const walletSources: SourcesFor<Visitor, 'clientbalance' | 'cardpackage'> = {
  clientbalance: (visitor) => ({
    client: { balancesumto: isSignedIn(visitor) ? balanceOf(visitor) : 0 },
  }),
  cardpackage: (visitor) => ({ detail: isSignedIn(visitor) ? packageOf(visitor) : [] }),
}

export const cardSources: SourcesFor<
  Customer,
  'cardrecharge' | 'cardtypememo' | 'getcardpointchangelist' | 'getcardsavechangelist'
> = {
  cardrecharge(customer, { card_id }) {
    // Without a card id this is about a new card, and `cardTypeOf` then takes the company's first
    // type. With an id, the card must belong to the customer.
    const card = S2I(card_id) ? requireOwnCard(customer, card_id) : undefined
    const type = cardTypeOf(customer, card)
    const { pay_wxpay_open, pay_alipay_open } = customer.company.system
    return {
      cardtype: { id: type?.id ?? 0, name: S2S(type?.name), save: saveTiers(customer, card) },
      system: { pay_wxpay_open: S2I(pay_wxpay_open), pay_alipay_open: S2I(pay_alipay_open) },
    }
  },

  // Searches all card types of the company, so the text can also be read before the customer has
  // such a card.
  cardtypememo: (customer, { card_type_id }) => ({
    memo: S2S(cardTypes(customer).find(({ id }) => id === Number(card_type_id))?.memo),
  }),

  getcardpointchangelist(customer, param) {
    // The rows are cut down to the fields that the page shows. The total over all pages travels in
    // `foot`.
    const { detail, foot, sum } = changesPage(customer, param, 'point')
    const rows = detail.map(({ createtime, point }) => ({ createtime, point }))
    return { list: { detail: rows, foot: { ...foot, currentpoint: sum } } }
  },

  getcardsavechangelist(customer, param) {
    const { detail, foot, sum } = changesPage(customer, param, 'sumto')
    const rows = detail.map(({ createtime, sumto }) => ({ createtime, sumto }))
    return { list: { detail: rows, foot: { ...foot, currentsumto: sum } } }
  },
}

/** Finds a card or coupon by its id or, without an id, by its number. */
const hasIdOrNumber =
  (id: unknown, searchstr: unknown) =>
  (item: { id: number; name: string }): boolean =>
    S2I(id) ? item.id === S2I(id) : item.name === S2S(searchstr).trim()

export const cardMethods: CustomerMethods = {
  // The search runs over the customer's own cards only, so the id of another customer's card gives
  // an empty list, not a refusal.
  getCardData: (customer, { card_id, searchstr }) =>
    ownCards(customer)
      .filter(hasIdOrNumber(card_id, searchstr))
      .map((card) => cardDetails(customer, card)),

  // `client_id` is needed for the filter, but is taken out of the result.
  getSaveData: (customer, { save_id, searchstr }) =>
    customer.company.shop.storedValueCards
      .filter(belongsTo(customer))
      .filter(hasIdOrNumber(save_id, searchstr))
      .map(({ client_id: _, ...save }) => save),

  getCashCouponData: (customer, { cash_coupon_id, searchstr }) =>
    customer.company.shop.cashCoupons
      .filter(belongsTo(customer))
      .filter(hasIdOrNumber(cash_coupon_id, searchstr))
      .map(({ client_id: _, ...coupon }) => coupon),
}
