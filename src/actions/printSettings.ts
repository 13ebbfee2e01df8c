import { userStorageKey } from '@/core/appDriver'
import { S2I, S2S, getCookie, setCookie } from '@/core/comDriver'
import { DEFAULT_PRINT_ADDRESS, DEFAULT_PRINT_PORT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'

type PrintSetting = 'print_mode' | 'net_printers' | 'net_printer_address' | 'net_printer_port'

/** Print settings are stored on the device, separately for each company. */
export const getPrintSetting = (name: PrintSetting) => getCookie(lxapp.tenant_app_id + name)
export const setPrintSetting = (name: PrintSetting, value: string | number) =>
  setCookie(lxapp.tenant_app_id + name, value)

/** Which printer is used (`PRINT_MODE_...`): a Bluetooth receipt printer, or a printer in the shop's network. */
export const getPrintMode = () => S2I(getPrintSetting('print_mode'))

/** The address of the print tool, a program in the shop's network that prints for the client. */
export const getPrintAddress = () =>
  S2S(getPrintSetting('net_printer_address')) || DEFAULT_PRINT_ADDRESS
export const getPrintPort = () => S2I(getPrintSetting('net_printer_port')) || DEFAULT_PRINT_PORT

/**
 * Settings for automatic printing, for each user and type of bill: print a draft when it is saved, or a bill when it is
 * posted.
 */
export type DirectPrint = 'draft_direct_print' | 'check_direct_print'

const directPrintKey = (name: DirectPrint, billtype: number) => userStorageKey(name + billtype)
export const hasDirectPrint = (name: DirectPrint, billtype: number) =>
  !!S2I(getCookie(directPrintKey(name, billtype)))
export const setDirectPrint = (name: DirectPrint, billtype: number, on: boolean) =>
  setCookie(directPrintKey(name, billtype), on ? 1 : 0)
