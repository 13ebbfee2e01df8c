import { shallowRef } from 'vue'
import type { PlqOrderBillWorker } from '@/bill'
import { useComponent } from '@/framework'
import type { BillRecord } from '@/server/contract'

/** The order as loaded by the order page, with the lists (e.g. deliveries) that the opened page shows. */
type OrderPageData<Lists> = Lists & { worker: PlqOrderBillWorker; bill?: BillRecord }

/** Passed by the order page to the pages that it opens, so that they can read and reload its order. */
export interface OrderPageHandler<Lists> {
  getData: () => OrderPageData<Lists>
  refreshData: (showsErrors?: boolean) => Promise<unknown>
}

/**
 * For pages that the order page opens to show the deliveries or payments of its order. They do not load the order
 * themselves, but read it from the order page.
 */
export function useOrderPage<Lists>(props: { param: { handler?: OrderPageHandler<Lists> } }) {
  const order = shallowRef<OrderPageData<Lists>>()

  /** Shows the order of the order page. If that page could not load it, the previous version stays. */
  function showOrder() {
    const pageData = props.param.handler?.getData()
    if (pageData?.bill) order.value = pageData
    return pageData
  }

  /** Makes the order page reload the order, and shows the result. */
  async function refreshData(showsErrors?: boolean) {
    await props.param.handler?.refreshData(showsErrors)
    const pageData = showOrder()
    // With this result, the list of orders reloads when the order page closes.
    if (pageData) pageData.worker.form.result = { success: true }
  }

  /**
   * Returns the current order. If its last load has failed, the order is loaded again first: the version on the screen
   * may offer steps that were already taken. Returns nothing if this load fails too.
   */
  async function getLoadedOrder() {
    if (!order.value?.worker.loaded) await refreshData()
    return order.value?.worker.loaded ? order.value : undefined
  }

  return {
    order,
    refreshData,
    getLoadedOrder,
    ...useComponent({}, { loadDefault: showOrder }),
  }
}
