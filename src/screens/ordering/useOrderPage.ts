import { shallowRef } from 'vue'
import type { PlqOrderBillWorker } from '@/bill'
import { useComponent } from '@/framework'
import type { BillRecord } from '@/server/contract'

/** The order as loaded by the order page, with the lists that the opened page shows. */
type OrderPageData<Lists> = Lists & { worker: PlqOrderBillWorker; bill?: BillRecord }

/** How pages about one aspect of an order (deliveries, payments) read and reload the order of the page below. */
export interface OrderPageHandler<Lists> {
  getData: () => OrderPageData<Lists>
  refreshData: (showsErrors?: boolean) => Promise<unknown>
}

/**
 * For pages that show one aspect of an order. They do not load the order themselves, but read it from the order page
 * below.
 */
export function useOrderPage<Lists>(props: { param: { handler?: OrderPageHandler<Lists> } }) {
  const order = shallowRef<OrderPageData<Lists>>()

  /** Takes the order from the page below. With `refresh`, that page reloads it first. */
  async function refreshData(refresh = false, showsErrors?: boolean) {
    const { handler } = props.param
    if (refresh) await handler?.refreshData(showsErrors)
    const pageData = handler?.getData()
    // After a failed load, the page below has no order. Keep showing the previous one.
    if (pageData?.bill) order.value = pageData
    // Makes the list from which the order was opened reload.
    if (refresh && pageData) pageData.worker.form.result = { success: true }
  }

  /**
   * The order, if it is completely loaded. Otherwise it is reloaded first: the version shown may offer steps that were
   * already taken.
   */
  async function getLoadedOrder() {
    if (!order.value?.worker.loaded) await refreshData(true)
    return order.value?.worker.loaded ? order.value : undefined
  }

  return {
    order,
    refreshData,
    getLoadedOrder,
    ...useComponent({}, { loadDefault: refreshData }),
  }
}
