import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_VALUE, DECIMAL_SUMTO } from '@/core/constants'
import type { SaveTier } from '@/server/contract'
import { getRangeTier, getTopUpPrice } from '@/trade'
import type { PayMethod } from '../ordering/pay/payMethods'

/** Stands in place of an offer's id if the customer types the amount to top up instead of choosing an offer. */
export const OTHER_VALUE = -1

/**
 * Whether an offer (tier) adds a fixed value, e.g. 100 for a price of 95. Other tiers set the price of all values in a
 * range, e.g. 98 % of any value up to 500.
 */
export const isFixedValueTier = ({ savemode }: SaveTier) =>
  S2I(savemode) === CARD_TYPE_SELF_SAVE_VALUE

export interface TopUp {
  /** The value that is added to the card or balance. */
  value: number
  /** What the customer pays for this value. */
  price: number
}

/**
 * What a top-up adds and what it costs. If the customer has chosen an offer (`chosenId`), it sets value and price.
 * If the customer has typed a value, the tier whose range contains the value sets the price. Without such a tier, the
 * customer pays the value itself.
 */
export function calcTopUp(tiers: SaveTier[], chosenId: number, typedValue: number): TopUp {
  const isTierChosen = chosenId > 0
  const chosenTier = isTierChosen ? tiers.filter(({ id }) => id === chosenId).at(-1) : undefined
  if (chosenTier) {
    const value = S2F(chosenTier.beginsumto)
    return { value, price: getTopUpPrice(chosenTier, value) }
  }
  const rangeTier = getRangeTier(tiers, typedValue)
  const price = rangeTier ? getTopUpPrice(rangeTier, typedValue) : typedValue
  return { value: typedValue, price }
}

export function describeRangeTier({ beginsumto, endsumto, givemode, givesumto }: SaveTier) {
  const unit = S2I(givemode) === CARD_TYPE_SELF_GIVE_PER ? '%' : '元'
  return `${beginsumto}~${endsumto}元以内 ${givesumto}${unit}`
}

/** The message for the first input error, or nothing if the top-up can be paid. */
export function validateTopUp({ value, price }: TopUp, method?: PayMethod) {
  if (price <= 0) return '付款金额必须大于零！'
  if (F2F(value, DECIMAL_SUMTO) !== value) return '充值金额最多两位小数！'
  if (!method) return '请选择支付方式！'
}
