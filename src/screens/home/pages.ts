import type { OperatorApp } from '@/core/session'

declare module '@/core/pages' {
  interface Pages {
    /** Lets the user pick one of their companies. */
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
