import { computed, shallowRef, watchEffect } from 'vue'
import { lxapp } from '@/core/lxapp'
import { changeBasket, basketItems, type Basket } from './basket'
import { fillCartQuantities, createCartChange, sumUp, type ListedWare } from './collected'

/** Connects a list of goods with a basket. Each row shows its quantity in the basket, also after changes elsewhere. */
export function useBasket(initialBasket: Basket, getRows: () => ListedWare[] | undefined) {
  const basket = shallowRef(initialBasket)
  const lines = computed(() => basketItems(basket.value))
  watchEffect(() => fillCartQuantities(getRows() ?? [], lines.value))

  /** Rows loaded before the user switched to another bill type. They still show the prices of the earlier type. */
  const rowsWithOldPrice = new WeakSet<ListedWare>()

  return {
    basket,
    lines,
    switchBasket(next: Basket) {
      if (next === basket.value) return
      for (const row of getRows() ?? []) rowsWithOldPrice.add(row)
      basket.value = next
    },
    hasCurrentPrice: (row: ListedWare) => !rowsWithOldPrice.has(row),
    sums: computed(() => sumUp(lines.value)),
    /** `quantity` is the change: 1 or -1. */
    changeQuantity: (row: ListedWare, quantity: number) =>
      changeBasket(basket.value, [createCartChange(row, quantity, lines.value)]),
    setQuantity(row: ListedWare, quantity: number) {
      const addsNothing = !quantity && !row.cartQuantity
      if (addsNothing) lxapp.showTip('数量为0，没有加入！')
      changeBasket(basket.value, [createCartChange(row, quantity, lines.value)], true)
    },
  }
}
