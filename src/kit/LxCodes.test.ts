/*
 * Lets both drawings fail at first, then checks that the retry button clears the error.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { drawBarcode, drawQrCode } from './drawCodes'
import LxCodes from './LxCodes.vue'

vi.mock('./drawCodes')

test('a retry draws the codes again, and succeeds if one of them can be drawn', async () => {
  // Just the first QR drawing fails, while the barcode fails on both attempts, so the retry
  // succeeds through the QR code alone.
  vi.mocked(drawQrCode).mockRejectedValueOnce(new Error('offline'))
  vi.mocked(drawBarcode).mockRejectedValue(new Error('offline'))
  const codes = mount(LxCodes, { props: { text: '88010001' } })
  await flushPromises()
  await codes.get('[role=alert] button').trigger('click')
  await flushPromises()
  expect(drawQrCode).toHaveBeenLastCalledWith(expect.anything(), '88010001')
  expect(drawQrCode).toHaveBeenCalledTimes(2)
  expect(codes.find('[role=alert]').exists()).toBe(false)
})
