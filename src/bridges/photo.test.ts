/*
 * Runs the photo code with a fake `fetch` and checks the picture, the upload form and the returned
 * address. `beforeEach` prepares a toast and an upload that succeeds. Each test then stubs
 * `navigator` or `container`, which decides whether the picture comes from WeChat or the phone
 * app. The stubs are removed afterwards, so that one test's platform does not leak into the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { choosePhotoNew, uploadImageNew } from './photo'
import { getWXThirdSign } from './weixinSignature'

vi.mock('./weixinSignature')

const policy = { accessid: 'id', policy: 'p', signature: 's', dir: 'goods/', host: 'http://oss' }
const send = vi.fn<typeof fetch>()

beforeEach(() => {
  Object.assign(lxapp, { showLoading: vi.fn(), hideLoading: vi.fn() })
  vi.stubGlobal('fetch', send.mockResolvedValue(new Response(null)))
})
afterEach(() => vi.unstubAllGlobals())

const inContainer = (picture?: { base64Data: string }) => {
  const getPicture = vi.fn().mockResolvedValue(picture)
  vi.stubGlobal('container', { getPicture })
  return getPicture
}

test.each([
  ['without a header', 'YWJj\r\nZA==', 'data:image/jpeg;base64,YWJjZA=='],
  ['with a misspelled header', 'data:image/jgp;base64,YWJj', 'data:image/jpeg;base64,YWJj'],
  ['with a correct header', 'data:image/png;base64,YWJj', 'data:image/png;base64,YWJj'],
])('a picture from WeChat %s', async (_, localData, picture) => {
  vi.stubGlobal('navigator', { userAgent: 'MicroMessenger' })
  vi.mocked(getWXThirdSign).mockResolvedValue({
    chooseImage: ({ success }: { success: (answer: object) => void }) =>
      success({ localIds: ['first', 'second'] }),
    // Only the first id yields the case's data, so reading any other id would fail the comparison.
    getLocalImgData: ({ localId, success }: { localId: string; success: (a: object) => void }) =>
      success({ localData: localId === 'first' ? localData : '' }),
  } as never)
  expect(await choosePhotoNew()).toBe(picture)
})

test('a picture is uploaded directly to the storage with the permission from the caller', async () => {
  const getPicture = inContainer({ base64Data: 'data:image/jpeg;base64,YWJj' })
  const address = await uploadImageNew('w', policy, true)
  // The name is `u`, the prefix `w`, the time in milliseconds (13 digits) and eight random
  // letters.
  expect(address).toMatch(/^http:\/\/oss\/goods\/uw\d{13}[a-z]{8}\.png$/)
  expect(getPicture.mock.calls[0][0]).toMatchObject({ sourceType: 'camera' })

  // `send` is shared and not cleared in this file; the count of 1 relies on the WeChat cases above
  // not uploading.
  expect(send).toHaveBeenCalledTimes(1)
  const [host, request] = send.mock.calls[0]
  const { file, ...fields } = Object.fromEntries(request!.body as FormData)
  expect(host).toBe('http://oss')
  // The key must be the address without its host, or the returned URL would point to another
  // object than the stored one.
  expect(fields).toEqual({
    key: address!.slice('http://oss/'.length),
    OSSAccessKeyId: 'id',
    success_action_status: '200',
    callback: '',
    policy: 'p',
    signature: 's',
  })
  expect(await (file as File).text()).toBe('abc')
})

// A cancelled choice makes the app branch throw a `SilentStop` before any upload, so its status
// 200 is not used. The 403 case fails later, in the upload itself.
test.each([
  ['a cancelled choice', undefined, 200],
  ['a refused upload', { base64Data: 'data:image/jpeg;base64,YWJj' }, 403],
])('%s returns nothing and hides the loading toast', async (_, picture, status) => {
  inContainer(picture)
  send.mockResolvedValue(new Response(null, { status }))
  expect(await uploadImageNew('', policy)).toBeUndefined()
  expect(lxapp.hideLoading).toHaveBeenCalledOnce()
})
