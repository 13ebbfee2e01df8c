import type { OperatorApp } from '@/core/session'

declare module '@/core/pages' {
  interface Pages {
    /** One of the companies that an operator may work in. */
    selectApp: {
      param: { apps?: OperatorApp[] }
      result: { data: OperatorApp }
    }
    aboutList: object
    manageCenter: object
    printSetup: object
  }
}
