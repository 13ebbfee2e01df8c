/*
 * Builds the promotions of a company from its records and returns them without storing them. The
 * goods and the tag must already be there, so it runs after createRecords. The ids derive from the
 * tag's id, with the last digit telling the two promotions apart.
 */
import {
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
  PROMOTE_MODE_DIR_DISCOUNT,
  PROMOTE_MODE_QUANTITY_QUANTITY,
  PROMOTE_RANGE_MODE_TAG,
  PROMOTE_RANGE_MODE_WARE,
} from '@/core/constants'
import type { Promotion } from '@/core/session'
import type { Records } from '../world'

/**
 * 1 + 2 + 4 + 8 + 16 + 32 + 64 = 127, so seven bits are set, one for each day.
 */
const EVERY_DAY = 127

/** Two promotions: ten percent off all goods with the tag "促销", and one gift for ten or more pieces of one ware. */
export function createPromotions(records: Records): Promotion[] {
  const tag = records[KVS_BASICTYPE_WARE_TAG].find(({ name }) => name === '促销')!
  // Takes the goods at places 6 and 7, so there must be at least eight. The first is the one to
  // buy, the second the gift.
  const [bought, given] = records[KVS_BASICTYPE_WARE].slice(6)
  const gift = { ware_id: given.id, prop_value_id: '', prop_value_name: '', quantity: 1 }
  return [
    {
      id: tag.id * 10,
      name: '促销商品九折',
      promoteweek: EVERY_DAY,
      rangemode: PROMOTE_RANGE_MODE_TAG,
      rangevalue: [{ id: tag.id }],
      promotemode: PROMOTE_MODE_DIR_DISCOUNT,
      promotevalue: 90,
    },
    {
      id: tag.id * 10 + 1,
      name: `${bought.name}满10送1`,
      promoteweek: EVERY_DAY,
      rangemode: PROMOTE_RANGE_MODE_WARE,
      rangevalue: [{ id: bought.id }],
      promotemode: PROMOTE_MODE_QUANTITY_QUANTITY,
      promotevalue: [{ value1: 10, give: [gift] }],
    },
  ]
}
