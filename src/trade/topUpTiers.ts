import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_RANGE, DECIMAL_SUMTO } from '@/core/constants'

/** What a customer pays for topping up a card, either by a fixed value or by any value in a range. */
interface TopUpTier {
  savemode: unknown
  givemode: unknown
  beginsumto: unknown
  endsumto: unknown
  givesumto: unknown
}

/** The price for topping up a card by this value: a percentage of the value or a fixed price. */
export const getTierPrice = ({ givemode, givesumto }: TopUpTier, value: number): number =>
  S2I(givemode) === CARD_TYPE_SELF_GIVE_PER
    ? F2F((value * S2F(givesumto)) / 100, DECIMAL_SUMTO)
    : F2F(givesumto, DECIMAL_SUMTO)

/**
 * The tier whose range contains the value. The beginning of a range is excluded, its end included. If several ranges
 * match, the last one applies.
 */
export const getRangeTier = <T extends TopUpTier>(tiers: T[], value: number): T | undefined =>
  tiers
    .filter(({ savemode }) => S2I(savemode) === CARD_TYPE_SELF_SAVE_RANGE)
    .filter(({ beginsumto, endsumto }) => value > S2F(beginsumto) && value <= S2F(endsumto))
    .at(-1)
