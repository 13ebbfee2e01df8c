import { selectWare } from '@/actions'
import { forEachConcurrently } from '@/core/concurrency'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { BASIC_SELECT_NEW, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { CartItem } from '@/data'
import { getWarePropValueName, getWareUnitName, type Ware } from '@/trade'
import type { Basic } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { appendGridWare, calcPromoteData } from './rows/edit'
import type { GoodsGrid } from './rows/grids'
import { goodsDirection } from './rows/pickedFields'

/**
 * Adds the goods from quick entry, the page on which goods are collected for a bill. The goods keep the units and
 * prices that were chosen on that page.
 */
export function addQuickEntryGoods(bill: BaseBill) {
  bill.quickEntryLines = bill.quickEntry?.lines() ?? []
  return loadAndAddGoods(bill, bill.quickEntryLines, { arePickedNow: false })
}

/** Lets the user pick goods, and adds them at their current prices. */
export async function btnSelectWareClick(bill: BaseBill, searchStr?: string) {
  if (!bill.canUse('actionselectware')) return
  const { billtype, partnerControl, controls } = bill
  const grid = bill.grid as GoodsGrid
  const lines = await selectWare(BASIC_SELECT_NEW, {
    billtype,
    orientation: grid.orientation,
    client_id: partnerControl.value?.id ?? 0,
    // The picker shows the stock of this store. For a transfer, this is the store that the goods leave.
    stock_id: controls[`stock_${goodsDirection(grid)}`].value?.id ?? 0,
    searchStr,
  })
  await loadAndAddGoods(bill, lines, { arePickedNow: true })
}

/**
 * Loads goods, several at a time, and adds them to the bill in their original order. With `arePickedNow`, the goods get
 * their current prices. Otherwise they keep the prices in `lines`.
 */
function loadAndAddGoods(
  bill: BaseBill,
  lines: CartItem[],
  { arePickedNow }: { arePickedNow: boolean },
) {
  const { form } = bill
  const cache = lxapp.cache[KVS_BASICTYPE_WARE]
  const loadWare = async (id: CartItem['ware']['id']) => {
    if (arePickedNow) await cache?.renew([id])
    return cache?.getData(id, true)
  }

  // False until all goods are added: promotions are applied once at the end. Then true, for retries of failed goods.
  let calcPromote = false
  const addRows = async (line: CartItem, ware: Ware) => {
    for (const data of rowsFromLine(line, ware)) {
      const row = await appendGridWare(bill, data, { trackprice: arePickedNow, calcPromote })
      if (arePickedNow) bill.latestEntry = { row }
    }
  }

  let allAdditions: Promise<unknown> = Promise.resolve()
  const addLine = (line: CartItem) => {
    const earlierAdditions = allAdditions
    const addAfterEarlierLines = async (ware?: Partial<Basic>) => {
      // Deleted goods can still be loaded by their id, because older bills refer to them.
      if (!ware?.id || ware.deleted) return '商品已不存在'
      await earlierAdditions
      await addRows(line, ware as Ware)
    }
    const load = () => loadWare(line.ware.id)
    const addition = form.expect(String(line.ware.name), load, addAfterEarlierLines)
    allAdditions = Promise.all([earlierAdditions, addition])
    return addition
  }

  return form.lookups.track(async () => {
    await forEachConcurrently([...lines], addLine)
    calcPromote = true
    await calcPromoteData(bill)
  })
}

/** Returns one row for each variant (size, colour) of this ware that the user has chosen. */
const rowsFromLine = ({ props }: CartItem, ware: Ware) =>
  props.map((chosen) => ({
    ware,
    unitno: chosen.unitno,
    unitrate: chosen.unitrate,
    prop_value_id: chosen.prop_value_id,
    price: chosen.price,
    pricetype: S2I(chosen.pricetype),
    quantity: S2F(chosen.quantity) || 1,
    barcode: S2S(ware.barcode),
    unitname: getWareUnitName(ware, chosen.unitno) || chosen.unitname,
    prop_value_name: getWarePropValueName(ware, chosen.prop_value_id) || chosen.prop_value_name,
  }))
