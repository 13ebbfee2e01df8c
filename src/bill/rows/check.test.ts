/*
 * Checks which message stops a bill whose rows are incomplete, and when a batch is the only
 * missing input. The grid decides whether a batch has to be picked, and the goods record decides
 * whether a SKU or batch is needed at all.
 */
import { expect, test } from 'vitest'
import { findFirstFault, lacksBatch } from './check'
import { accountGrid, buyGrid, saleGrid } from './grids'
import { createAccountRow, createGoodsRow, type GoodsRow } from './row'

const cola: Partial<GoodsRow> = { ware: { id: 1, name: '可乐' }, quantity: 1 }
const shirt: Partial<GoodsRow> = { ware: { id: 2, name: '短袖', useprop: 1 }, quantity: 1 }
const milk: Partial<GoodsRow> = { ware: { id: 3, name: '牛奶', uselifeactive: 1 }, quantity: 1 }

// In the second case the first row is complete, so the message must come from the second row. Milk
// needs a batch only in the sale grid, where batches are picked from a list.
test.each([
  ['nothing', saleGrid, [], '请输入明细数据！'],
  ['no quantity', saleGrid, [cola, { ...cola, quantity: 0 }], '请输入明细数量，商品名称【可乐】'],
  ['no SKU', saleGrid, [{ ...shirt }], '请选择商品属性，商品名称【短袖】'],
  ['a SKU', saleGrid, [{ ...shirt, prop_value_id: '4' }], undefined],
  ['no batch, but one has to be picked', saleGrid, [milk], '请选择商品批次'],
  ['no batch, but it can be typed', buyGrid, [milk], undefined],
])('goods: %s', (_, grid, rows, fault) => {
  expect(
    findFirstFault(
      grid,
      rows.map((row) => ({ ...createGoodsRow(), ...row })),
    ),
  ).toBe(fault)
})

// Another missing input takes precedence, so the result is false although the batch is missing as
// well.
test.each([
  ['goods and quantity are set', milk, true],
  ['the quantity is missing', { ...milk, quantity: 0 }, false],
  ['the SKU is missing', { ...milk, ware: { ...milk.ware, useprop: 1 } }, false],
])('whether only the batch is missing: %s', (_, row, lacks) => {
  expect(lacksBatch(saleGrid, { ...createGoodsRow(), ...row })).toBe(lacks)
})

// Only an amount of 0 counts as missing; -50 is accepted, unlike a negative quantity of goods.
test.each([
  ['nothing', [], '请输入明细数据！'],
  ['an amount missing', [50, 0], '请输入明细金额，科目名称【现金】'],
  ['a negative amount', [-50], undefined],
])('accounts: %s', (_, sums, fault) => {
  const rows = sums.map((sumto) => ({ ...createAccountRow({ id: 1, name: '现金' }), sumto }))
  expect(findFirstFault(accountGrid(), rows)).toBe(fault)
})
