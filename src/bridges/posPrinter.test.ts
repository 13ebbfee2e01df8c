/*
 * Exercises pairing and printing against a fake printer module in `window.container`. `bond`
 * stores the address that later print calls read, so a test has to bond before it can expect a
 * printout. Messages to the user end up in `told`. Mocks and storage are reset before each test,
 * because a remembered printer would let the next test print without pairing.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getPosPrintTemplate } from '@/server'
import { bond, dataPrint, printerAddress, templatePrint } from './posPrinter'

vi.mock('@/server')

const told = vi.fn()
const print = vi.fn()
const bondTo = vi.fn()

beforeEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
  Object.assign(lxapp, { showTip: vi.fn(), showError: told })
  const posPrinter = { printOnSpecifiedPrinters: print, createBondToPrinter: bondTo }
  window.container = { systemType: 'android', module: () => posPrinter } as never
})

// A rejection with a message is shown as it is. The result `no` and a missing response both become
// an error without a message, so the general text appears instead.
test.each([
  ['done', async () => ({ result: 'ok' }), []],
  ['an error with a message', () => Promise.reject(new Error('缺纸！')), [['缺纸！']]],
  ['another result', async () => ({ result: 'no' }), [['打印失败，请检查打印机！']]],
  ['nothing', async () => undefined, [['打印失败，请检查打印机！']]],
])('the printer responds with %s', async (_, answer, messages) => {
  bondTo.mockResolvedValue({ result: 'ok' })
  await bond('00:11')
  print.mockImplementation(answer)
  dataPrint('测试<BR>')
  // `dataPrint` returns before the printer has answered, so the messages have to be waited for.
  await vi.waitFor(() => expect(told.mock.calls).toEqual(messages))
  const task = { printerAddr: '00:11', content: '测试<BR>', keepAlive: true, copyNum: 1 }
  expect(print).toHaveBeenCalledWith({ taskList: [task] })
})

test('a printer that cannot be paired is not used; iPhones need no pairing by the client', async () => {
  bondTo.mockRejectedValue(new Error('配对失败'))
  await expect(bond('00:11')).rejects.toThrow('配对失败')
  dataPrint('测试')
  expect(print).not.toHaveBeenCalled()

  // `bondTo` still rejects here, so `bond` can only succeed if iPhones skip the pairing call.
  Object.assign(window.container!, { systemType: 'ios' })
  await bond('00:22')
  dataPrint('测试')
  expect(print.mock.calls[0][0].taskList[0].printerAddr).toBe('00:22')
})

test('a printer that connects late does not replace one that was chosen after it', async () => {
  let connect = (_: object) => {}
  // The first pairing stays pending until `connect` is called, which happens after the second
  // printer has been chosen.
  bondTo.mockReturnValueOnce(new Promise((resolve) => (connect = resolve)))
  bondTo.mockResolvedValue({ result: 'ok' })
  const late = bond('00:11')
  await bond('00:22')
  connect({ result: 'ok' })
  await late
  expect(printerAddress()).toBe('00:22')
})

test('a template that does not load shows an error and does not block the next receipt', async () => {
  // The fake clock must be in place before `templatePrint` starts its timeout.
  vi.useFakeTimers()
  bondTo.mockResolvedValue({ result: 'ok' })
  await bond('00:11')
  // The first template request never settles, so only the 15-second timeout can end it.
  vi.mocked(getPosPrintTemplate)
    .mockReturnValueOnce(new Promise(() => {}))
    .mockResolvedValue('测试')
  const first = templatePrint('a', {})
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await first).toBe(false)
  expect(told).toHaveBeenCalledWith('打印失败：网络连接失败，请检查网络后重试！')
  // This would return false if the timeout had left the `isPrinting` flag set.
  expect(await templatePrint('a', {})).toBe(true)
  vi.useRealTimers()
})
