import { F2F, S2F, S2I } from '@/core/comDriver'
import { DELIVERY_EXPRESS, DELIVERY_LOGIST } from '@/core/constants'

const settingNames: Record<number, string | undefined> = {
  [DELIVERY_EXPRESS]: 'express',
  [DELIVERY_LOGIST]: 'logist',
}

/**
 * What a company counts for the freight of a way of delivery, by its settings: pieces (0) or kilograms.
 * Nothing where it charges no freight.
 */
export function getFreightMode(system: Record<string, unknown>, deliverymode: number) {
  const settingName = settingNames[deliverymode]
  return settingName && S2I(system[`${settingName}_use_freight`])
    ? S2I(system[`${settingName}_freight_mode`])
    : undefined
}

interface FreightGoods {
  /** `weight` is that of a base unit. */
  ware: { weight?: unknown }
  props: { quantity: number; unitrate: number }[]
}

/** How much of that an order is: whole pieces or kilograms, as parcels go. */
export function getFreightValue(mode: number, goods: FreightGoods[]): number {
  const value = goods.reduce(
    (total, { ware, props }) =>
      props.reduce(
        (sum, { quantity, unitrate }) =>
          sum + (mode ? S2F(ware.weight) * quantity * unitrate : quantity),
        total,
      ),
    0,
  )
  // 100 x 0.07 is a little more than 7.
  return Math.ceil(F2F(value, 6))
}
