import type { PriceSteps } from '@/trade'
import type { Basic } from '@/server/contract'
import type { Grade, PricedWare, SpecialPrice } from './prices/priceList'
import type { SkuPageParam } from './prices/useSkuPage'

interface RecordKind {
  basictype: number
  /** Only for categories: the type of the records that they contain, e.g. goods. */
  subtype?: number
}

declare module '@/core/pages' {
  interface Pages {
    /** Lists the records of a type. With `select`, the user picks one, which the page returns in an array. */
    basicList: {
      param: RecordKind & {
        accounttype?: number | number[]
        clienttype?: number | number[]
        stock_id?: number
        select?: true
        multi?: true
      }
      result: { data: Basic[] }
    }
    /** Edits the record `basicid`, or a new record if `basicid` is missing. */
    basicEdit: { param: RecordKind & { basicid?: number; accounttype?: number } }
    wareClientPrice: {
      param: { value?: SpecialPrice[] }
      result: { value: SpecialPrice[] }
    }
    wareClientKindPrice: {
      param: { items?: Grade[]; value?: SpecialPrice[] }
      result: { value: SpecialPrice[] }
    }
    wareStepPrice: {
      param: { value: Partial<Record<keyof PriceSteps, unknown>> }
      result: { value: Partial<PriceSteps> }
    }
    wareSkuEdit: {
      param: SkuPageParam
      result: { value: Pick<PricedWare, 'price' | 'prop' | 'sku'> }
    }
    warePropertyEdit: { param: SkuPageParam }
    warePropertyInfo: { param: SkuPageParam }
  }
}
