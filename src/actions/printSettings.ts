import { getCookieKey } from '@/core/appDriver'
import { S2I, S2S, getCookie, setCookie } from '@/core/comDriver'
import { DEFAULT_PRINT_ADDRESS, DEFAULT_PRINT_PORT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'

type PrintSetting = 'print_mode' | 'net_printers' | 'net_printer_address' | 'net_printer_port'

/** How this phone prints for the present company. */
export const getPrintSetting = (name: PrintSetting) => getCookie(lxapp.tenant_app_id + name)
export const setPrintSetting = (name: PrintSetting, value: string | number) =>
  setCookie(lxapp.tenant_app_id + name, value)

/** On the receipt printer, or through the print tool of the shop's network. */
export const getPrintMode = () => S2I(getPrintSetting('print_mode'))

/** Where the print tool listens. */
export const getPrintAddress = () =>
  S2S(getPrintSetting('net_printer_address')) || DEFAULT_PRINT_ADDRESS
export const getPrintPort = () => S2I(getPrintSetting('net_printer_port')) || DEFAULT_PRINT_PORT

/** Bills that this operator wants on paper as soon as they are saved: drafts, and those that are posted. */
export type DirectPrint = 'draft_direct_print' | 'check_direct_print'

const directPrintKey = (name: DirectPrint, billtype: number) => getCookieKey() + name + billtype
export const getDirectPrint = (name: DirectPrint, billtype: number) =>
  !!S2I(getCookie(directPrintKey(name, billtype)))
export const setDirectPrint = (name: DirectPrint, billtype: number, on: boolean) =>
  setCookie(directPrintKey(name, billtype), on ? 1 : 0)
