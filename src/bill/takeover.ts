/*
 * Turns collected cart lines into rows of a bill. Each line is announced to the form and its ware
 * looked up, and the lookups may end in any order. The promises chained through `before` still
 * append the rows in cart order. Promotions are calculated once at the end.
 */
import { askEach } from '@/core/asking'
import { KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { CartItem } from '@/data'
import { getWarePropValueName, getWareUnitName, type Ware } from '@/trade'
import type { BaseBill } from './BaseBill'
import { appendGridWare, calcPromoteData } from './rows/edit'

/** Takes over what quick entry has collected, in its order, with its units and prices. */
export function takeOver(bill: BaseBill) {
  const { form } = bill
  let before: Promise<unknown> = Promise.resolve()
  let isOver = false

  const expectLine = (line: CartItem) => {
    // Must be read before `before` is replaced below. Read inside the callback, it could include
    // this line's own arrival, which would then wait for itself.
    const earlier = before
    const find = async () => lxapp.cache[KVS_BASICTYPE_WARE]?.getData(line.ware.id, true)
    const arrival = form.expect(String(line.ware.name), find, async (ware) => {
      // Returns before waiting for earlier lines, because a missing ware adds no rows.
      if (!ware?.id) return '商品已不存在'
      await earlier
      for (const row of rowsOf(line, ware as Ware))
        await appendGridWare(bill, row, { trackprice: false, calcPromote: isOver })
    })
    before = Promise.all([earlier, arrival])
    return arrival
  }

  return form.arrivals.follow(async () => {
    await askEach([...(bill.picked?.detail ?? [])], expectLine)
    // Rows appended from now on would miss the calculation below, so they ask for their own.
    isOver = true
    await calcPromoteData(bill)
  })
}

/**
 * Gives one row for each entry in `props`, so a ware collected in two units becomes two rows.
 */
const rowsOf = ({ props }: CartItem, ware: Ware) =>
  props.map(({ unitno, unitrate, prop_value_id, quantity, price }) => ({
    ware,
    ...{ unitno, unitrate, prop_value_id, quantity, price },
    unitname: getWareUnitName(ware, unitno),
    prop_value_name: getWarePropValueName(ware, prop_value_id),
  }))
