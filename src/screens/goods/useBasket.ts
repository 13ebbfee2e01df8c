import { computed, shallowRef, watchEffect } from 'vue'
import { lxapp } from '@/core/lxapp'
import { changeBasket, basketItems, type Basket } from './basket'
import { fillCartQuantities, createCartChange, sumUp, type ListedWare } from './collected'

/** A basket beside the list that fills it: the rows show what it holds of each, whoever changes it. */
export function useBasket(initialBasket: Basket, getRows: () => ListedWare[] | undefined) {
  const basket = shallowRef(initialBasket)
  const lines = computed(() => basketItems(basket.value))
  watchEffect(() => fillCartQuantities(getRows() ?? [], lines.value))

  /** The rows still shown from before the basket changed: their prices are those of another bill. */
  const outdatedRows = new WeakSet<ListedWare>()

  return {
    basket,
    lines,
    switchBasket(next: Basket) {
      if (next === basket.value) return
      for (const row of getRows() ?? []) outdatedRows.add(row)
      basket.value = next
    },
    hasCurrentPrice: (row: ListedWare) => !outdatedRows.has(row),
    sums: computed(() => sumUp(lines.value)),
    /** One more or less. */
    changeQuantity: (row: ListedWare, quantity: number) =>
      changeBasket(basket.value, [createCartChange(row, quantity, lines.value)]),
    /** So many. */
    setQuantity(row: ListedWare, quantity: number) {
      if (!quantity && !row.cartQuantity) lxapp.showTip('数量为0，没有加入！')
      changeBasket(basket.value, [createCartChange(row, quantity, lines.value)], true)
    },
  }
}
