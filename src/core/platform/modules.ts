/** What a native module answers; a failure may carry a code. */
interface Outcome {
  status: boolean
  code?: number
}

/** "ok" when it is done. */
interface PrinterAnswer {
  result: string
}

export interface BluetoothPrinter {
  name: string
  address: string
  isBonded: boolean
}

/** The container's native modules, as far as the client uses them. */
export interface ContainerModules {
  FNScanner: {
    /** Opens the scanner, which then reports each of its events; only a "success" brings a code. */
    open(
      options: { autorotation: boolean },
      report: (event?: { eventType: string; content?: string }) => void,
    ): void
  }
  wx: {
    isInstalled(): Promise<{ installed: boolean }>
    shareWebpage(page: {
      apiKey: string
      scene: 'session' | 'timeline'
      title: string
      description: string
      contentUrl: string
    }): Promise<Outcome>
    auth(options: object): Promise<{ status: boolean; code: string }>
    getToken(authorisation: { code: string }): Promise<{ status: boolean; openId: string }>
  }
  qq: {
    installed(): Promise<{ status: boolean }>
    shareText(content: { text: string }): Promise<Outcome>
  }
  QQPlus: {
    installed(): Promise<{ status: boolean }>
    login(): Promise<{ status: boolean; openId: string }>
  }
  wxPay: {
    config(account: { apiKey: string; mchId: string; notifyUrl: string }): Promise<Outcome>
    /** Takes what the server has signed along with these. */
    pay(order: {
      description: string
      /** In fen. */
      totalFee: number
      tradeNo: string
      feeType: string
    }): Promise<Outcome>
  }
  aliPayPlus: {
    /** 9000 is paid. */
    payOrder(order: { orderInfo: string }): Promise<{ code: number }>
  }
  /** The bluetooth receipt printer; what fails does so in words for the operator. */
  posPrinter: {
    getBluetoothPrinters(filter: { status: 'all' }): Promise<BluetoothPrinter[]>
    createBondToPrinter(printer: { address: string }): Promise<PrinterAnswer>
    getPrinterStatus(printer: { printerAddr: string }): Promise<{ online: boolean }>
    /** Lines end with "<BR>"; `keepAlive` leaves the connection open for the next receipt. */
    printOnSpecifiedPrinters(job: {
      taskList: { printerAddr: string; content: string; keepAlive: boolean; copyNum: number }[]
    }): Promise<PrinterAnswer>
  }
  simpleBle: {
    /** Switches bluetooth on. */
    open(): void
  }
}
