import type { Stamp } from '@/core/comDriver'

/** What the business overview asks for. */
export interface ManageCenterParam {
  /** Answer the sales of the fixed periods too. */
  needhead?: boolean
  startdate: Stamp
  enddate: Stamp
  /** 0 for all. */
  stock_id?: number
}

interface Sum {
  sumto: number
}

interface Turnover extends Sum {
  cnt: number
  quantity: number
}

/** Sales and purchases as positive figures; each group may be missing. */
export interface ManageCenterData {
  today?: Sum
  yesterday?: Sum
  day7?: Sum
  day30?: Sum
  sale?: Turnover & { costsumto: number }
  buy?: Turnover
}
