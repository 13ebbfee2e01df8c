/*
 * Checks which way `printBill` sends a bill, with both the receipt printer and the print tool
 * mocked. The print mode in local storage decides; with storage cleared, the receipt printer is
 * used.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { runTool } from '@/server'
import { templatePrint } from './posPrinter'
import { printBill } from './printBill'

vi.mock('@/server')
vi.mock('./posPrinter')

const tell = vi.fn()
/**
 * Runs the task at once and passes its rejection on, which `printBill` needs to show the error.
 */
const form = { load: <Result>(run: () => Promise<Result>) => run() }
const recordFor = (mobile: boolean) => ({ mobile })

beforeEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
  Object.assign(lxapp, { tenant_app_id: 12, showError: tell })
})

test('a bill is printed on the receipt printer, or by the print tool if that is set', async () => {
  vi.mocked(templatePrint).mockResolvedValue(true)
  expect(await printBill(form, 15004, recordFor)).toBe(true)
  expect(templatePrint).toHaveBeenCalledWith('mobile_print_15004', { mobile: true })

  // The key contains the `tenant_app_id` 12 from `beforeEach`; with another id the setting would
  // not be found.
  localStorage.setItem('kvsm12print_mode', '{"value":1}')
  expect(await printBill(form, 15004, recordFor)).toBe(true)
  expect(runTool).toHaveBeenCalledWith(1, 15004, { mobile: false })
  // Still the one call from the first half: the print tool replaces the receipt printer.
  expect(templatePrint).toHaveBeenCalledTimes(1)
})

test('an error of the print tool is shown', async () => {
  localStorage.setItem('kvsm12print_mode', '{"value":1}')
  vi.mocked(runTool).mockRejectedValue(new Error('缺纸！'))
  expect(await printBill(form, 15004, recordFor)).toBe(false)
  expect(tell).toHaveBeenCalledWith('缺纸！')
})
