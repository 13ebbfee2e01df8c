import { computed, shallowRef, watchEffect } from 'vue'
import { change, linesOf, type Basket } from './basket'
import { countRows, stepOf, sumUp, type ListedWare } from './collected'

/** A basket beside the list that fills it: the rows show what it holds of each, whoever changes it. */
export function useBasket(first: Basket, rows: () => ListedWare[] | undefined) {
  const basket = shallowRef(first)
  const lines = computed(() => linesOf(basket.value))
  watchEffect(() => countRows(rows() ?? [], lines.value))

  return {
    basket,
    lines,
    sums: computed(() => sumUp(lines.value)),
    step: (row: ListedWare, quantity: number) =>
      change(basket.value, [stepOf(row, quantity, lines.value)]),
  }
}
