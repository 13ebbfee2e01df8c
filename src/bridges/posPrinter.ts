import { showError, openPage } from '@/core/appDriver'
import { takeLatest } from '@/core/concurrency'
import { S2S, getCookie, getSystem, isApp, setCookie } from '@/core/comDriver'
import { SYSTEM_IOS } from '@/core/constants'
import { UNREACHABLE, messageOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { failAfterTimeout } from '@/core/platform/timeout'
import { container } from '@/core/platform/container'
import { getPosPrintTemplate } from '@/server'
import { fillReceipt, type PrintRecord } from './receipt'

declare module '@/core/lxapp' {
  interface LxApp {
    /** The bluetooth receipt printer. */
    posPrinter: typeof posPrinter
  }
}

const printerModule = () => container.bridge?.module('posPrinter')
/** The printer chosen on this device, for whoever uses it. */
export const printerAddress = () => S2S(getCookie('printerAddress'))

/** How long a receipt waits for its template. */
const TEMPLATE_TIMEOUT = 15_000

let isPrinting = false

/**
 * Prints a record by the company's template. True once the text is with the printer; `printed` runs when
 * the printer says that it is done.
 */
export async function templatePrint(
  templateId: string,
  record: PrintRecord,
  printed?: () => void,
): Promise<boolean> {
  if (isPrinting) {
    lxapp.showTip('打印中，请稍后！')
    return false
  }
  if (!showPrintStart()) return false
  isPrinting = true
  try {
    const template = await failAfterTimeout(
      getPosPrintTemplate(templateId),
      TEMPLATE_TIMEOUT,
      UNREACHABLE,
    )
    if (!template) {
      void showError('打印模版不存在，请在后台系统设置打印模版！')
      return false
    }
    void printText(fillReceipt(template, record), printed)
    return true
  } catch (error) {
    const message = messageOf(error as Error)
    // After a save it would else be read as a failure of that.
    if (message) void showError(`打印失败：${message}`)
    return false
  } finally {
    isPrinting = false
  }
}

/** Prints a text as it stands. */
export function dataPrint(text: string, printed?: () => void) {
  if (showPrintStart()) void printText(text, printed)
}

/** Tells what happens now, or that a printer has to be chosen first. */
function showPrintStart(): boolean {
  const ready = !!printerModule() && !!printerAddress()
  lxapp.showTip(ready ? '正在打印。' : '请先在打印设置中选择打印机！')
  return ready
}

/** The paper may take its time: nobody waits for it, but a failure is told. */
async function printText(content: string, printed?: () => void) {
  const task = { printerAddr: printerAddress(), content, keepAlive: true, copyNum: 1 }
  try {
    throwUnlessOk(await printerModule()!.printOnSpecifiedPrinters({ taskList: [task] }))
  } catch (error) {
    return showError((error as Error).message || '打印失败，请检查打印机！')
  }
  printed?.()
}

function throwUnlessOk(answer?: { result: string }) {
  if (answer?.result !== 'ok') throw new Error('')
}

/** Switches the phone's bluetooth on, where an app may do that. */
export function openBlue() {
  if (!isApp()) return
  if (getSystem() === SYSTEM_IOS) lxapp.showTip('由于应用审核问题，请进入系统设置打开蓝牙！')
  else container.bridge?.module('simpleBle')?.open()
}

/** The bluetooth printers within reach; nothing outside the container. */
export const search = async () => printerModule()?.getBluetoothPrinters({ status: 'all' })

/** Makes a printer the one that this device prints on; of several the last one asked for. */
export const bond = (address: string) =>
  takeLatest(bond, connect(address), () => setCookie('printerAddress', address))

async function connect(address: string) {
  if (container.systemType === 'android')
    throwUnlessOk(await printerModule()!.createBondToPrinter({ address }))
}

/** Goes on with `print` when the chosen printer can be reached, else with the choice of one. */
export async function testPrint(print: () => void, connect: () => unknown = doConnect) {
  if (!isApp()) return
  const printerAddr = printerAddress()
  const status = printerAddr && (await printerModule()?.getPrinterStatus({ printerAddr }))
  if (status && status.online) print()
  else connect()
}

export const doConnect = () => openPage('printSetup')

/** An object of its own: to make one of a module takes code that would arrive apart. */
export const posPrinter = {
  templatePrint,
  dataPrint,
  openBlue,
  search,
  bond,
  testPrint,
  doConnect,
  printerAddress,
}
