import type { GoodsTerms } from '../goods/pages'

declare module '@/core/pages' {
  interface Pages {
    /**
     * Quick entry, which collects goods for a new bill: `fastBill` by class, `fastSearch` with search and scanner.
     */
    fastBill: object
    fastSearch: {
      param: Pick<GoodsTerms, 'billtype' | 'orientation'> & { autoScan?: boolean }
    }
  }
}
