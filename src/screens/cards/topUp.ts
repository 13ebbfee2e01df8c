import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_VALUE, DECIMAL_SUMTO } from '@/core/constants'
import type { SaveTier } from '@/server/contract'
import { getRangeTier, getTierPrice } from '@/trade'
import type { PayMethod } from '../ordering/pay/payMethods'

/** The id that stands for a typed value, in place of the id of a tier from the list. */
export const OTHER_VALUE = -1

export const isFixedValue = ({ savemode }: SaveTier) => S2I(savemode) === CARD_TYPE_SELF_SAVE_VALUE

/** The value credited, and its price. */
export interface TopUp {
  value: number
  price: number
}

/** Value and price of the chosen tier or of a typed value. A typed value outside all ranges has no discount. */
export function calcTopUp(tiers: SaveTier[], chosenId: number, typedValue: number): TopUp {
  const fixed = tiers.filter(({ id }) => chosenId > 0 && id === chosenId).at(-1)
  const value = fixed ? S2F(fixed.beginsumto) : typedValue
  const tier = fixed ?? getRangeTier(tiers, value)
  return { value, price: tier ? getTierPrice(tier, value) : value }
}

export const rangePriceText = ({ beginsumto, endsumto, givemode, givesumto }: SaveTier) =>
  `${beginsumto}~${endsumto}元以内 ${givesumto}${S2I(givemode) === CARD_TYPE_SELF_GIVE_PER ? '%' : '元'}`

/**
 * The message for the first input error, or nothing if the top-up can be paid. Only the value is checked for decimals:
 * the price is already rounded to cents.
 */
export function validateTopUp({ value, price }: TopUp, method?: PayMethod) {
  if (price <= 0) return '付款金额必须大于零！'
  if (F2F(value, DECIMAL_SUMTO) !== value) return '充值金额最多两位小数！'
  if (!method) return '请选择支付方式！'
}
