import { F2F, S2F, S2I } from '@/core/comDriver'
import { DELIVERY_EXPRESS, DELIVERY_LOGIST } from '@/core/constants'

const settingNames: Record<number, string | undefined> = {
  [DELIVERY_EXPRESS]: 'express',
  [DELIVERY_LOGIST]: 'logist',
}

/** The freight mode of companies that charge per piece. All other modes charge per kilogram. */
const BY_PIECES = 0

/**
 * Returns the freight mode for a way of delivery, as needed by `countFreightUnits`. Returns undefined if the company
 * charges no freight.
 */
export function getFreightMode(system: Record<string, unknown>, deliverymode: number) {
  const settingName = settingNames[deliverymode]
  if (!settingName) return undefined
  const isFreightCharged = S2I(system[`${settingName}_use_freight`]) !== 0
  return isFreightCharged ? S2I(system[`${settingName}_freight_mode`]) : undefined
}

interface FreightGoods {
  /** `weight` is in kilograms per base unit. */
  ware: { weight?: unknown }
  props: { quantity: number; unitrate: number }[]
}

/** Returns the number of pieces or kilograms for which freight is charged. A box counts as one piece. */
export function countFreightUnits(mode: number, goods: FreightGoods[]): number {
  let total = 0
  for (const { ware, props } of goods) {
    for (const { quantity, unitrate } of props) {
      const weight = S2F(ware.weight) * quantity * unitrate
      total += mode === BY_PIECES ? quantity : weight
    }
  }
  // JavaScript calculates 100 * 0.07 as 7.000000000000001. Without `F2F`, this result would be rounded up to 8.
  return Math.ceil(F2F(total, 6))
}
