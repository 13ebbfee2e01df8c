import { shallowRef } from 'vue'
import type { PlqOrderBillWorker } from '@/bill'
import { useComponent } from '@/framework'
import type { BillRecord } from '@/server/contract'

/** What the order page has loaded: the order, and lists that belong to the order, e.g. all deliveries. */
type OrderPageData<Lists> = Lists & { worker: PlqOrderBillWorker; bill?: BillRecord }

/** The order page passes this object to the pages that it opens. They use it to read and to reload the order. */
export interface OrderPageHandler<Lists> {
  getData: () => OrderPageData<Lists>
  refreshData: (showsErrors?: boolean) => Promise<unknown>
}

/** For the pages that the order page opens, e.g. the deliveries: provides the order that the order page has loaded. */
export function useOrderPage<Lists>(props: { param: { handler?: OrderPageHandler<Lists> } }) {
  const order = shallowRef<OrderPageData<Lists>>()

  const getPageData = () => props.param.handler?.getData()

  /** Shows the order that the order page has loaded. If loading has failed, the previous version stays. */
  function showOrder() {
    const pageData = getPageData()
    if (pageData?.bill) order.value = pageData
  }

  /** Makes the order page reload the order, and shows the new version. */
  async function refreshData(showsErrors?: boolean) {
    await props.param.handler?.refreshData(showsErrors)
    showOrder()
    reloadOrderListOnClose()
  }

  /** The order has probably changed, so the list of orders has to reload when the order page closes. */
  function reloadOrderListOnClose() {
    const orderPage = getPageData()?.worker.form
    if (orderPage) orderPage.result = { success: true }
  }

  /**
   * Returns the order, or nothing if it cannot be loaded. After a failed reload, tries again first, as the screen may
   * still list goods that were already shipped.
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
