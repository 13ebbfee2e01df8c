import { reactive, ref } from 'vue'
import { useComponent } from '@/framework'
import type { Grade, PricedSku, PricedWare } from './priceList'
import type { Property } from './skuList'

/** What the form of a ware passes to the pages for its properties and SKUs. */
export interface SkuPageParam {
  basic: PricedWare
  prop?: Property[]
  sku?: PricedSku[]
  pricetype?: number
  client_kind?: Grade[]
}

/**
 * For pages that edit the properties and SKUs of a ware. They change the form's own `ware` and property values
 * directly, so SKU prices apply at once. The list of properties and the SKUs are copies, returned when the page
 * closes.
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
