import { pickRecord, pickItemId } from '@/actions'
import { createEndStame, type Stamp } from '@/core/comDriver'
import {
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { formatStampDate } from '@/core/filters'
import { pickDay, pickIndex } from '@/kit/pickers'

/** A row of the filter panel, which sets the request parameter `key`. It is a picker, a text field or a switch. */
export interface FilterRow {
  key: string
  caption: string
  /** The value of the parameter while nothing is chosen. By default 0. */
  initial?: unknown
  /** Makes the row a text field with this placeholder. */
  placeholder?: string
  /**
   * Lets the user pick a value, and returns it with its name. Returns nothing if the user cancels. A row without `pick`
   * and `placeholder` is a switch with the values 1 and 0.
   */
  pick?: (value: never) => Promise<{ value: unknown; name?: string } | undefined>
  /** Turns the value into the text that the row shows. Needed if `pick` returns no name. */
  format?: (value: never) => string
}

/** A filter row for a date. `startOrEndOfDay` returns the first or last second of the day that begins at `midnight`. */
const dateRow = (
  key: string,
  caption: string,
  startOrEndOfDay: (midnight: Stamp) => Stamp,
): FilterRow => ({
  key,
  caption,
  format: formatStampDate,
  async pick(stamp) {
    const midnight = await pickDay(caption, stamp)
    if (!midnight) return undefined
    return { value: startOrEndOfDay(midnight) }
  },
})

export const recordRow = (
  key: string,
  caption: string,
  basictype: number,
  subtype?: number,
): FilterRow => ({
  key,
  caption,
  async pick() {
    const picked = await pickRecord(basictype, subtype)
    if (!picked) return undefined
    return { value: picked.id, name: picked.name }
  },
})

/** A filter row with a fixed list of choices. One choice is always selected, at first the top one. */
export const requiredChoice = (
  key: string,
  caption: string,
  items: { id: number; name: string }[],
): FilterRow => ({
  key,
  caption,
  initial: items[0].id,
  format: (value) => items.find(({ id }) => id === value)?.name ?? '',
  async pick(value) {
    const picked = await pickItemId(items, value)
    if (picked === undefined) return undefined
    return { value: picked }
  },
})

/** A filter row with a fixed list of choices. The first one means "all". Clearing the row restores `initial`. */
export const optionalChoice = (
  key: string,
  caption: string,
  items: [name: string, value: unknown][],
  initial = items[0][1],
): FilterRow => ({
  key,
  caption,
  initial,
  async pick(value) {
    const names = items.map(([name]) => name)
    const currentIndex = items.findIndex(([, itemValue]) => String(itemValue) === String(value))
    const pickedIndex = await pickIndex(caption, names, Math.max(currentIndex, 0))
    if (pickedIndex === undefined) return undefined
    const [name, pickedValue] = items[pickedIndex]
    return { value: pickedValue, name }
  },
})

export const billNumber: FilterRow = {
  key: 'searchstr',
  caption: '单据编号',
  initial: '',
  placeholder: '请输入单据编号',
}

export const dateRange = [
  dateRow('startdate', '开始日期', (midnight) => midnight),
  dateRow('enddate', '结束日期', createEndStame),
]

export const client = recordRow('client_id', '往来单位', KVS_BASICTYPE_CLIENT)
export const area = recordRow('area_id', '地区', KVS_BASICTYPE_AREA)
export const person = recordRow('person_id', '经手人', KVS_BASICTYPE_PERSON)
export const branch = recordRow('branch_id', '部门', KVS_BASICTYPE_BRANCH)
export const ware = recordRow('ware_id', '商品', KVS_BASICTYPE_WARE)
export const stock = recordRow('stock_id', '仓库', KVS_BASICTYPE_STOCK)
export const position = recordRow('position_id', '货位', KVS_BASICTYPE_POSITION)
