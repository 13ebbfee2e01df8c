/** How a call of a native module has ended: `status` is true on success, and a failure may have an error code. */
interface Outcome {
  status: boolean
  code?: number
}

/** The response of the receipt printer. `result` is "ok" on success. */
interface PrinterAnswer {
  result: string
}

export interface BluetoothPrinter {
  name: string
  address: string
  isBonded: boolean
}

/** Functions of the phone app that a web page does not have, such as the barcode scanner and WeChat payment. */
export interface ContainerModules {
  FNScanner: {
    /** Opens the scanner, which calls `report` for each event. Only the event "success" has a barcode in `content`. */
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
    /** Opens WeChat's payment dialog. Besides these fields, `order` contains the server's signature. */
    pay(order: {
      description: string
      /** In fen, a hundredth of a yuan. */
      totalFee: number
      tradeNo: string
      feeType: string
    }): Promise<Outcome>
  }
  aliPayPlus: {
    /** Opens Alipay's payment dialog. The result code 9000 means that the user has paid. */
    payOrder(order: { orderInfo: string }): Promise<{ code: number }>
  }
  /** Bluetooth receipt printers. The messages of errors thrown here can be shown to the user. */
  posPrinter: {
    getBluetoothPrinters(filter: { status: 'all' }): Promise<BluetoothPrinter[]>
    createBondToPrinter(printer: { address: string }): Promise<PrinterAnswer>
    getPrinterStatus(printer: { printerAddr: string }): Promise<{ online: boolean }>
    /** Prints receipts. Their lines end with "<BR>". `keepAlive` keeps the connection open for the next receipt. */
    printOnSpecifiedPrinters(job: {
      taskList: { printerAddr: string; content: string; keepAlive: boolean; copyNum: number }[]
    }): Promise<PrinterAnswer>
  }
  simpleBle: {
    /** Switches the phone's bluetooth on. */
    open(): void
  }
}
