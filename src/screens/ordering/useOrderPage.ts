import { shallowRef } from 'vue'
import type { PlqOrderBillWorker } from '@/bill'
import { useComponent } from '@/framework'
import type { BillRecord } from '@/server/contract'

/** An order as its own screen holds it, with the lists that a page about it shows. */
type OrderPageData<Lists> = Lists & { worker: PlqOrderBillWorker; bill?: BillRecord }

/** What the screen of an order gives the pages that show a part of it. */
export interface OrderPageHandler<Lists> {
  getData: () => OrderPageData<Lists>
  refreshData: (isAsked?: boolean) => Promise<unknown>
}

/** Makes a component a page about an order, which it reads from the screen below and never changes itself. */
export function useOrderPage<Lists>(props: { param: { handler?: OrderPageHandler<Lists> } }) {
  const order = shallowRef<OrderPageData<Lists>>()

  async function refreshData(refresh = false, isAsked?: boolean) {
    const { handler } = props.param
    if (refresh) await handler?.refreshData(isAsked)
    const pageData = handler?.getData()
    // After a failed load the screen below holds no order: what is seen here stays.
    if (pageData?.bill) order.value = pageData
    // The list that the order was opened from is to show what has become of it.
    if (refresh && pageData) pageData.worker.form.result = { success: true }
  }

  /**
   * The order to go on with. One that is still loading, or could not be loaded, is loaded anew: what is seen
   * of it may have been done already.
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
