import type { GoodsTerms } from '../goods/pages'

declare module '@/core/pages' {
  interface Pages {
    /** Goods that are collected for a new bill: by class, or by searching and scanning. */
    fastBill: object
    fastSearch: {
      param: Pick<GoodsTerms, 'billtype' | 'orientation'> & { autoScan?: boolean }
    }
  }
}
