import { reactive, ref } from 'vue'
import { useComponent } from '@/framework'
import type { Grade, PricedSku, PricedWare } from './priceList'
import type { PropKind } from './skuList'

/** What the form of a ware hands to a page of its properties. */
export interface SkuPageParam {
  basic: PricedWare
  prop?: PropKind[]
  sku?: PricedSku[]
  pricetype?: number
  client_kind?: Grade[]
}

/**
 * A page that works on the properties and SKUs of a ware. The ware and its lists of values are the form's
 * own: a price given to a SKU is there at once. Which properties it has, and its SKUs, are copies.
 */
export function useSkuPage({ basic, prop = [], sku = [] }: SkuPageParam) {
  const ware = reactive(basic)
  const kinds = ref(prop.map((kind) => ({ ...kind })))
  const skus = ref(sku.map((row) => ({ ...row })))

  const screen = useComponent(
    {},
    {
      receiveEvent(name) {
        if (name === 'showConfirm') close()
      },
    },
  )
  const close = () => {
    const value = { price: ware.price, prop: kinds.value, sku: skus.value }
    screen.getForm().closeWith<'wareSkuEdit'>({ value })
  }
  return { ...screen, ware, kinds, skus, close }
}
