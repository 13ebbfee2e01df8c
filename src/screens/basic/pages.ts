import type { Steps } from '@/trade'
import type { Basic } from '@/server/contract'
import type { Grade, PricedWare, SpecialPrice } from './prices/priceList'
import type { SkuPageParam } from './prices/useSkuPage'

declare module '@/core/pages' {
  interface Pages {
    /** The records of a type; with `select` one of them is chosen. */
    basicList: {
      param: { basictype: number; subtype?: number; select?: true }
      result: { data: Basic[] }
    }
    wareClientPrice: {
      param: { value?: SpecialPrice[] }
      result: { value: SpecialPrice[] }
    }
    wareClientKindPrice: {
      param: { items?: Grade[]; value?: SpecialPrice[] }
      result: { value: SpecialPrice[] }
    }
    wareStepPrice: {
      param: { value: Partial<Record<keyof Steps, unknown>> }
      result: { value: Partial<Steps> }
    }
    wareSkuEdit: {
      param: SkuPageParam
      result: { value: Pick<PricedWare, 'price' | 'prop' | 'sku'> }
    }
    warePropertyEdit: { param: SkuPageParam }
    warePropertyInfo: { param: SkuPageParam }
  }
}
