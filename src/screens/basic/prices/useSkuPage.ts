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
 * The state of a page that edits the properties and SKUs of a ware. The page changes copies of the two lists, and the
 * form of the ware gets these copies only if the user confirms.
 *
 * Two details are not copied: the special prices of the SKUs, and which values of a property are selected. The form keeps
 * changes of these details even if the user goes back without confirming.
 */
export function useSkuPage({ basic, prop = [], sku = [] }: SkuPageParam) {
  const ware = reactive(basic)
  const properties = ref(prop.map((property) => ({ ...property })))
  const skus = ref(sku.map((row) => ({ ...row })))

  const component = useComponent(
    {},
    {
      receiveEvent(name) {
        const isConfirmed = name === 'showConfirm'
        if (isConfirmed) close()
      },
    },
  )
  const close = () => {
    const value = { price: ware.price, prop: properties.value, sku: skus.value }
    component.getForm().closeWith<'wareSkuEdit'>({ value })
  }
  return { ...component, ware, properties, skus, close }
}
