/**
 * Adds the report pages to `Pages`; `stockWare` alone takes a parameter.
 */
declare module '@/core/pages' {
  interface Pages {
    stockWare: { param: { searchstr?: string } }
    saleList: object
    buyList: object
    manageCenter: object
    receiveList: object
    payableList: object
  }
}

/**
 * Makes this file a module, so the declaration above extends `@/core/pages`.
 */
export {}
