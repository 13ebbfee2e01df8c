import { showError, openPage } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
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
    /** The Bluetooth receipt printer. */
    posPrinter: typeof posPrinter
  }
}

const printerModule = () => container.bridge?.module('posPrinter')
/** The Bluetooth address of the printer that was chosen on this device. All users of the device share this choice. */
export const printerAddress = () => S2S(getCookie('printerAddress'))

const TEMPLATE_TIMEOUT = 15_000

const PRINTING = '正在打印。'

let isPrinting = false

/**
 * Prints a record with one of the company's print templates. Returns whether printing has started. `onPrinted` is
 * called when the printer has finished.
 */
export async function templatePrint(
  templateId: string,
  record: PrintRecord,
  onPrinted?: () => void,
): Promise<boolean> {
  if (isPrinting) {
    lxapp.showTip('打印中，请稍后！')
    return false
  }
  const canPrint = checkPrinterReady()
  if (!canPrint) return false
  lxapp.showTip(PRINTING)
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
    void printText(fillReceipt(template, record), onPrinted)
    return true
  } catch (error) {
    const message = messageOf(error as Error)
    // Without this prefix, a failed automatic printout would look as if the bill had not been saved.
    if (message) void showError(`打印失败：${message}`)
    return false
  } finally {
    isPrinting = false
  }
}

/** Prints a text without a template. */
export function dataPrint(text: string, onPrinted?: () => void) {
  const canPrint = checkPrinterReady()
  if (!canPrint) return
  lxapp.showTip(PRINTING)
  void printText(text, onPrinted)
}

function checkPrinterReady(): boolean {
  const isReady = !!printerModule() && !!printerAddress()
  if (!isReady) lxapp.showTip('请先在打印设置中选择打印机！')
  return isReady
}

/** Sends a text to the printer. Callers do not wait for the result, so errors are shown here. */
async function printText(content: string, onPrinted?: () => void) {
  const task = { printerAddr: printerAddress(), content, keepAlive: true, copyNum: 1 }
  try {
    const response = await printerModule()!.printOnSpecifiedPrinters({ taskList: [task] })
    throwUnlessOk(response)
  } catch (error) {
    return showError((error as Error).message || '打印失败，请检查打印机！')
  }
  onPrinted?.()
}

/**
 * Throws an error without a message, because the printer does not say what has failed. Callers show their own message.
 */
function throwUnlessOk(response?: { result: string }) {
  if (response?.result !== 'ok') throw new Error()
}

/** Switches on Bluetooth. On iPhones, apps must not do this, so a hint is shown. */
export function openBlue() {
  if (!isApp()) return
  if (getSystem() === SYSTEM_IOS) lxapp.showTip('由于应用审核问题，请进入系统设置打开蓝牙！')
  else container.bridge?.module('simpleBle')?.open()
}

/** Searches for Bluetooth printers nearby. Returns undefined in a browser: only the phone app can use them. */
export const search = async () => printerModule()?.getBluetoothPrinters({ status: 'all' })

/** The `target` for `applyLatestResponse`, so that the latest choice of a printer wins. */
const printerChoice = {}

/** Pairs the phone with a printer and uses this printer from now on. */
export function bond(address: string) {
  const rememberPrinter = () => setCookie('printerAddress', address)
  return applyLatestResponse(printerChoice, pairPrinterOnAndroid(address), rememberPrinter)
}

/** Does nothing on iPhones, which need no pairing. */
async function pairPrinterOnAndroid(address: string) {
  if (container.systemType !== 'android') return
  const response = await printerModule()!.createBondToPrinter({ address })
  throwUnlessOk(response)
}

/** Calls `print` if the printer of this device is online, otherwise lets the user choose a printer. */
export async function testPrint(print: () => void, choosePrinter: () => unknown = doConnect) {
  if (!isApp()) return
  const isOnline = await isPrinterOnline()
  if (isOnline) print()
  else choosePrinter()
}

async function isPrinterOnline() {
  const printerAddr = printerAddress()
  if (!printerAddr) return false
  const status = await printerModule()?.getPrinterStatus({ printerAddr })
  return !!status?.online
}

export const doConnect = () => openPage('printSetup')

/** Not written as `import * as posPrinter`, which would make `further.ts` load a file with helper code. */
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
