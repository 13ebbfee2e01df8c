import { computed, shallowRef, watchEffect } from 'vue'
import { lxapp } from '@/core/lxapp'
import { change, linesOf, type Basket } from './basket'
import { countRows, stepOf, sumUp, type ListedWare } from './collected'

/** A basket beside the list that fills it: the rows show what it holds of each, whoever changes it. */
export function useBasket(first: Basket, rows: () => ListedWare[] | undefined) {
  const basket = shallowRef(first)
  const lines = computed(() => linesOf(basket.value))
  watchEffect(() => countRows(rows() ?? [], lines.value))

  /** The rows still shown from before the basket changed: their prices are those of another bill. */
  const outdated = new WeakSet<ListedWare>()

  return {
    basket,
    lines,
    follow(next: Basket) {
      if (next === basket.value) return
      for (const row of rows() ?? []) outdated.add(row)
      basket.value = next
    },
    isPriced: (row: ListedWare) => !outdated.has(row),
    sums: computed(() => sumUp(lines.value)),
    /** One more or less. */
    step: (row: ListedWare, quantity: number) =>
      change(basket.value, [stepOf(row, quantity, lines.value)]),
    /** So many. */
    enter(row: ListedWare, quantity: number) {
      if (!quantity && !row.cartQuantity) lxapp.showTip('数量为0，没有加入！')
      change(basket.value, [stepOf(row, quantity, lines.value)], true)
    },
  }
}
