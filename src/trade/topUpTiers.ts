import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_RANGE, DECIMAL_SUMTO } from '@/core/constants'

/**
 * An offer for topping up a card, for example 100 for a price of 95. `savemode` tells whether the offer applies to one
 * amount or to a range. `givemode` tells whether the price `givesumto` is a percentage of the amount.
 */
interface TopUpTier {
  savemode: unknown
  givemode: unknown
  beginsumto: unknown
  endsumto: unknown
  givesumto: unknown
}

/** Returns what a customer pays for topping up a card by `value`: a percentage of the value, or a fixed price. */
export function getTopUpPrice(
  { givemode, givesumto: priceOrPercentage }: TopUpTier,
  value: number,
): number {
  const isPercentage = S2I(givemode) === CARD_TYPE_SELF_GIVE_PER
  const price = isPercentage ? (value * S2F(priceOrPercentage)) / 100 : priceOrPercentage
  return F2F(price, DECIMAL_SUMTO)
}

/**
 * Returns the tier whose range contains the value. A range from 100 to 200 contains 200, but not 100. If several ranges
 * contain the value, the last one applies.
 */
export const getRangeTier = <T extends TopUpTier>(tiers: T[], value: number): T | undefined =>
  tiers
    .filter(({ savemode }) => S2I(savemode) === CARD_TYPE_SELF_SAVE_RANGE)
    .filter(({ beginsumto, endsumto }) => value > S2F(beginsumto) && value <= S2F(endsumto))
    .at(-1)
