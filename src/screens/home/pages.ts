import type { OperatorApp } from '@/core/session'

declare module '@/core/pages' {
  interface Pages {
    /** One of the companies that an operator may work in. */
    selectApp: {
      form: { apps?: OperatorApp[] }
      result: { data: OperatorApp }
    }
    basicSetup: object
    mainConfig: object
    homeReportConfig: object
    aboutList: object
    printSetup: object
  }
}
