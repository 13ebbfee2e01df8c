import { reactive, ref } from 'vue'
import { useComponent } from '@/framework'
import type { Grade, PricedSku, PricedWare } from './priceList'
import type { Property } from './skuList'

/** What the form of a ware (`basic`) passes to the pages that edit its properties and SKUs. */
export interface SkuPageParam {
  basic: PricedWare
  prop?: Property[]
  sku?: PricedSku[]
  pricetype?: number
  client_kind?: Grade[]
}

/**
 * The state of a page that edits the properties and SKUs of a ware. The page changes copies of the properties and SKUs,
 * and returns them when it closes. Only the ware itself, with the prices of the SKUs, and the values of the properties
 * are shared with the ware's form: there, changes apply at once.
 */
export function useSkuPage({ basic, prop = [], sku = [] }: SkuPageParam) {
  const ware = reactive(basic)
  const properties = ref(prop.map((property) => ({ ...property })))
  const skus = ref(sku.map((row) => ({ ...row })))

  const component = useComponent(
    {},
    {
      receiveEvent(name) {
        if (name === 'showConfirm') close()
      },
    },
  )
  const close = () => {
    const value = { price: ware.price, prop: properties.value, sku: skus.value }
    component.getForm().closeWith<'wareSkuEdit'>({ value })
  }
  return { ...component, ware, properties, skus, close }
}
