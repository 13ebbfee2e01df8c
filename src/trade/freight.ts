import { F2F, S2F, S2I } from '@/core/comDriver'
import { DELIVERY_EXPRESS, DELIVERY_LOGIST } from '@/core/constants'

const settingNames: Record<number, string | undefined> = {
  [DELIVERY_EXPRESS]: 'express',
  [DELIVERY_LOGIST]: 'logist',
}

/**
 * How the freight for a way of delivery is calculated: by pieces (0) or by kilograms. Undefined if the company
 * charges no freight for it.
 */
export function getFreightMode(system: Record<string, unknown>, deliverymode: number) {
  const settingName = settingNames[deliverymode]
  const hasFreight = settingName && S2I(system[`${settingName}_use_freight`])
  return hasFreight ? S2I(system[`${settingName}_freight_mode`]) : undefined
}

interface FreightGoods {
  /** `weight` is the weight of one base unit. */
  ware: { weight?: unknown }
  props: { quantity: number; unitrate: number }[]
}

/** The number of pieces or kilograms for which freight is charged, rounded up. */
export function getFreightValue(mode: number, goods: FreightGoods[]): number {
  let total = 0
  for (const { ware, props } of goods)
    for (const { quantity, unitrate } of props)
      total += mode ? S2F(ware.weight) * quantity * unitrate : quantity
  // 100 x 0.07 is slightly more than 7 in binary numbers. This must not be rounded up to 8.
  return Math.ceil(F2F(total, 6))
}
