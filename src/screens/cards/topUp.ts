import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_VALUE, DECIMAL_SUMTO } from '@/core/constants'
import type { SaveTier } from '@/server/contract'
import { getRangeTier, getTopUpPrice } from '@/trade'
import type { PayMethod } from '../ordering/pay/payMethods'

/** The id that replaces an offer's id if the customer types the amount to top up. */
export const OTHER_VALUE = -1

/**
 * Whether an offer (tier) sells one fixed value, e.g. 100 for 95. With other tiers, the customer chooses a value within
 * a range, and pays e.g. 98 % of it.
 */
export const isFixedValueTier = ({ savemode }: SaveTier) =>
  S2I(savemode) === CARD_TYPE_SELF_SAVE_VALUE

export interface TopUp {
  /** The value that is added to the card or balance. */
  value: number
  /** What the customer pays for this value. */
  price: number
}

/** If several tiers have this id, the last one counts. */
const findTier = (tiers: SaveTier[], chosenId: number) =>
  tiers.filter(({ id }) => id === chosenId).at(-1)

/**
 * What a top-up adds and what it costs. A chosen offer (tier) sets both. For a typed value, the tier whose range
 * contains the value sets the price. Without such a tier, the price equals the value.
 */
export function calcTopUp(tiers: SaveTier[], chosenId: number, typedValue: number): TopUp {
  const isTierChosen = chosenId > 0
  const chosenTier = isTierChosen ? findTier(tiers, chosenId) : undefined
  const value = chosenTier ? S2F(chosenTier.beginsumto) : typedValue
  const tier = chosenTier ?? getRangeTier(tiers, typedValue)
  return { value, price: tier ? getTopUpPrice(tier, value) : value }
}

export function describeRangeTier({ beginsumto, endsumto, givemode, givesumto }: SaveTier) {
  const unit = S2I(givemode) === CARD_TYPE_SELF_GIVE_PER ? '%' : '元'
  return `${beginsumto}~${endsumto}元以内 ${givesumto}${unit}`
}

export function validateTopUp({ value, price }: TopUp, method?: PayMethod) {
  if (price <= 0) return '付款金额必须大于零！'
  if (F2F(value, DECIMAL_SUMTO) !== value) return '充值金额最多两位小数！'
  if (!method) return '请选择支付方式！'
}
