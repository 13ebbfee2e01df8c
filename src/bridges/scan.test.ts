/*
 * Runs the scan functions against stubbed globals: a `MicroMessenger` user agent leads to WeChat,
 * a `container` to the phone app, and neither of them to the desktop case. The two helpers install
 * scanners that answer at once. The scan module keeps its state between tests, so order matters:
 * the last call in the test of two app taps leaves the scanner marked as opening for up to two
 * seconds, and an app scan in a later test could be ignored.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { scanBarCode, scanBarCodeNew, scanCode } from './scan'
import { getWXThirdSign } from './weixinSignature'

vi.mock('./weixinSignature')

afterEach(() => vi.unstubAllGlobals())

const inWeiXin = (resultStr: string) => {
  vi.stubGlobal('navigator', { userAgent: 'MicroMessenger' })
  const scanQRCode = ({ success }: { success: (answer: object) => void }) => success({ resultStr })
  vi.mocked(getWXThirdSign).mockResolvedValue({ scanQRCode } as never)
}

const inContainer = (...events: unknown[]) => {
  const open = (_: object, report: (event: unknown) => void) => events.forEach(report)
  vi.stubGlobal('container', { module: () => ({ open }) })
}

test.each([
  ['6901234567892', '6901234567892'],
  ['EAN_13,6901234567892', '6901234567892'],
  ['a,b,c', 'b'],
])('WeChat returns %s for the code %s', async (scanned, code) => {
  inWeiXin(scanned)
  expect(await scanBarCodeNew()).toBe(code)
  expect(await scanBarCode()).toBe(code)
})

test('the first code from the app is returned unchanged', async () => {
  // The `show` event settles nothing, so the result comes from the second event. The comma stays,
  // because only WeChat results are split.
  inContainer({ eventType: 'show' }, { eventType: 'success', content: 'a,b' })
  expect(await scanBarCodeNew()).toBe('a,b')
})

test('a scanner that returns nothing fails without a message', async () => {
  // An empty event rejects with `SilentStop`; the pattern `/^$/` matches only an empty message.
  inContainer(undefined)
  await expect(scanBarCodeNew()).rejects.toThrow(/^$/)
})

test('two taps before the scanner is visible open only one', async () => {
  const open = vi.fn<(options: object, report: (event: object) => void) => void>()
  vi.stubGlobal('container', { module: () => ({ open }) })
  const scanned = scanBarCodeNew()
  // Not awaited, because the promise of an ignored tap never settles.
  void scanBarCodeNew()
  expect(open).toHaveBeenCalledTimes(1)
  // Plays the scanner's report by hand. This also ends the opening state, so the third call can
  // open again.
  open.mock.calls[0][1]({ eventType: 'success', content: 'a' })
  expect(await scanned).toBe('a')
  void scanBarCodeNew()
  expect(open).toHaveBeenCalledTimes(2)
})

test('an error after a tap on a scan button is shown', async () => {
  vi.stubGlobal('navigator', { userAgent: 'MicroMessenger' })
  vi.mocked(getWXThirdSign).mockRejectedValue(new Error('微信接口加载失败！'))
  lxapp.showError = vi.fn()
  expect(await scanCode()).toBeUndefined()
  expect(lxapp.showError).toHaveBeenCalledWith('微信接口加载失败！')
})

test('two taps while the SDK is loading open only one scan', async () => {
  vi.stubGlobal('navigator', { userAgent: 'MicroMessenger' })
  const scanQRCode = vi.fn()
  // Both taps wait for the same promise, so only the check for the latest tap can hold back the
  // first one.
  const signed = Promise.resolve({ scanQRCode } as never)
  vi.mocked(getWXThirdSign).mockReturnValue(signed)
  void scanBarCodeNew()
  void scanBarCodeNew()
  await vi.waitFor(() => expect(scanQRCode).toHaveBeenCalled())
  expect(scanQRCode).toHaveBeenCalledOnce()
})

test('a desktop browser returns nothing', async () => {
  expect(await scanBarCodeNew()).toBeUndefined()
})
