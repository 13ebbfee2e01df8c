import { F2F, S2F, S2I } from '@/core/comDriver'
import { CARD_TYPE_SELF_GIVE_PER, CARD_TYPE_SELF_SAVE_RANGE, DECIMAL_SUMTO } from '@/core/constants'

/** What topping up a card costs: one value, or any within a range. */
interface TopUpTier {
  savemode: unknown
  givemode: unknown
  beginsumto: unknown
  endsumto: unknown
  givesumto: unknown
}

/** What a tier asks for a value: a share of it, or a price. */
export const getTierPrice = ({ givemode, givesumto }: TopUpTier, value: number): number =>
  S2I(givemode) === CARD_TYPE_SELF_GIVE_PER
    ? F2F((value * S2F(givesumto)) / 100, DECIMAL_SUMTO)
    : F2F(givesumto, DECIMAL_SUMTO)

/** The range that a value lies in, its end included; of several the last one. */
export const getRangeTier = <T extends TopUpTier>(tiers: T[], value: number): T | undefined =>
  tiers
    .filter(({ savemode }) => S2I(savemode) === CARD_TYPE_SELF_SAVE_RANGE)
    .filter(({ beginsumto, endsumto }) => value > S2F(beginsumto) && value <= S2F(endsumto))
    .at(-1)
