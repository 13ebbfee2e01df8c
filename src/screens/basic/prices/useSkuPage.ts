import { reactive, ref } from 'vue'
import { useComponent } from '@/framework'
import type { Grade, PricedSku, PricedWare } from './priceList'
import type { Property } from './skuList'

/**
 * The parameters of the pages that edit the properties and SKUs of a ware. `basic` is the ware as shown in its form,
 * with all unsaved changes.
 */
export interface SkuPageParam {
  basic: PricedWare
  prop?: Property[]
  sku?: PricedSku[]
  pricetype?: number
  client_kind?: Grade[]
}

/**
 * The state of a page that edits the properties and SKUs of a ware. The page changes copies of them. The ware's form
 * gets these copies when the user confirms.
 *
 * Three details change in the form immediately, even if the user does not confirm: the special prices of the SKUs,
 * which values of a property are selected, and which values a property has.
 */
export function useSkuPage({ basic, prop = [], sku = [] }: SkuPageParam) {
  const ware = reactive(basic)
  const properties = ref(prop.map((property) => ({ ...property })))
  const skus = ref(sku.map((row) => ({ ...row })))

  function receiveEvent(name: string) {
    if (name === 'showConfirm') closeWithChanges()
  }
  const component = useComponent({}, { receiveEvent })
  function closeWithChanges() {
    const value = { price: ware.price, prop: properties.value, sku: skus.value }
    component.getForm().closeWith<'wareSkuEdit'>({ value })
  }
  return { ...component, ware, properties, skus, closeWithChanges }
}
