import type { GoodsTerms } from '../goods/pages'

declare module '@/core/pages' {
  interface Pages {
    /** Quick entry, which collects goods for a new bill. The user finds the goods by category. */
    fastBill: object
    /** Quick entry in which the user finds goods by searching or scanning. */
    fastSearch: {
      param: Pick<GoodsTerms, 'billtype' | 'orientation'> & { autoScan?: boolean }
    }
  }
}
