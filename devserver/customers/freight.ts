/*
 * Works out the freight for a parcel from the rule with the longest area code that the destination
 * starts with, or 0 if no rule applies.
 */
import { getFreightMode } from '@/trade'
import { S2S } from '@/core/comDriver'
import { money } from '../ledger'
import type { Company } from '../world'

interface Parcel {
  areacode: unknown
  deliverymode: number
  /** The number of pieces or kilograms, depending on what the company charges for in this delivery mode. */
  value: number
  sumto: number
}

export function freightFor({ system, shop }: Company, parcel: Parcel): number {
  const { areacode, deliverymode, value, sumto } = parcel
  if (getFreightMode(system, deliverymode) === undefined || !S2S(areacode)) return 0
  const [rule] = shop.freights
    .filter((entry) => entry.deliverymode === deliverymode)
    .filter(({ area }) => S2S(areacode).startsWith(area))
    .sort((a, b) => b.area.length - a.area.length)
  if (!rule || (rule.freefrom && sumto >= rule.freefrom)) return 0
  // With `first` 1 and `next` 2, a value of 4 gives 1.5, so two further steps are charged.
  const further = Math.max(0, Math.ceil((value - rule.first) / rule.next))
  return money(rule.firstsumto + further * rule.nextsumto)
}
