/** What a company keeps for its customers beside its records and bills. */
export interface Shop {
  /** The goods that customers follow, the latest first. */
  follows: { client_id: number; ware_id: number }[]
}

export const openShop = (): Shop => ({ follows: [] })
