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
  }
  qq: {
    installed(): Promise<{ status: boolean }>
    shareText(content: { text: string }): Promise<Outcome>
  }
  /** The bluetooth receipt printer; what fails does so in words for the operator. */
  posPrinter: {
    getBluetoothPrinters(which: { status: 'all' }): Promise<BluetoothPrinter[]>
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
