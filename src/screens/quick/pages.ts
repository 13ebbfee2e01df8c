import type { GoodsTerms } from '../goods/pages'

declare module '@/core/pages' {
  interface Pages {
    /** Collects goods for a new bill. The user finds the goods by category. */
    fastBill: object
    /** Collects goods for a new bill. The user finds the goods by searching or scanning. */
    fastSearch: {
      param: Pick<GoodsTerms, 'billtype' | 'orientation'> & { autoScan?: boolean }
    }
  }
}
