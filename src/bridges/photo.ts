import { formatUrlProtocl, isApp, isWXMini, isWeiXin, randString } from '@/core/comDriver'
import { SilentStop, httpUpload } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { container } from '@/core/platform/container'
import type { WeiXinSdk } from '@/core/platform/weixin'
import { request, resultOf } from '@/core/request'
import { SERVER } from '@/core/settings'
import { PLEASE_WAIT } from '@/framework'
import { getWXThirdSign } from './weixinSignature'

/** The server's permission to upload a picture to the object storage. */
export interface OssUploadPolicy {
  accessid: string
  policy: string
  signature: string
  /** The folder, with a slash at the end. */
  dir: string
  /** The URL to upload to, and the first part of the picture's URL. */
  host: string
}

/**
 * Returns a picture, taken or chosen by the user, as a data URL. In the phone app, `camera` decides which of the two.
 * Without a picture, the phone app throws a `SilentStop`. Elsewhere, the result is undefined.
 */
export async function choosePhotoNew(camera = false): Promise<string | undefined> {
  if (isApp()) return choosePhotoInApp(camera)
  return isWeiXin() ? choosePhotoInWeiXin() : undefined
}

/** Older version of `choosePhotoNew`: does nothing in WeChat mini programs. */
export const choosePhoto = async (camera = false) =>
  isWXMini() ? undefined : choosePhotoNew(camera)

async function choosePhotoInApp(camera: boolean) {
  const picture = await container.bridge?.getPicture({
    sourceType: camera ? 'camera' : 'library',
    encodingType: 'jpg',
    mediaValue: 'pic',
    destinationType: 'base64',
    quality: 100,
    saveToPhotoAlbum: false,
  })
  if (!picture) throw new SilentStop()
  return picture.base64Data
}

async function choosePhotoInWeiXin() {
  const sdk = await getWXThirdSign()
  const imageId = await chooseImage(sdk)
  return imageId ? readImage(sdk, imageId) : undefined
}

/** Lets the user choose a picture in WeChat. Returns WeChat's id of the picture, or undefined if none was chosen. */
const chooseImage = (sdk: WeiXinSdk) =>
  new Promise<string | undefined>((resolve) =>
    sdk.chooseImage({
      count: 1,
      sizeType: ['compressed'],
      sourceType: ['album', 'camera'],
      cancel: () => resolve(undefined),
      fail: () => resolve(undefined),
      success: ({ localIds }) => resolve(localIds?.[0]),
    }),
  )

const readImage = (sdk: WeiXinSdk, localId: string) =>
  new Promise<string | undefined>((resolve) =>
    sdk.getLocalImgData({
      localId,
      fail: () => resolve(undefined),
      success: ({ localData }) => resolve(toDataURL(localData)),
    }),
  )

/** Corrects a data URL from WeChat. On some phones, its header is missing or misspelled, or it contains line breaks. */
function toDataURL(data: string) {
  const hasHeader = data.startsWith('data:image')
  const dataURL = hasHeader ? data : `data:image/jpeg;base64,${data}`
  const misspelledType = 'data:image/jgp'
  return dataURL.replace(/[\r\n]/g, '').replace(misspelledType, 'data:image/jpeg')
}

export function dataURLtoFile(dataURL: string, name: string): File {
  const [header, data] = dataURL.split(',')
  const text = atob(data)
  const bytes = new Uint8Array(text.length)
  // A plain loop: with a callback for each of millions of bytes, older phones would freeze for seconds.
  for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index)
  return new File([bytes], name, { type: /^data:([^;]*)/.exec(header)?.[1] })
}

/** Uploads a picture and returns its URL. Requests the upload permission `ossData` if it is missing. */
export async function storePhoto(photo: string, ossData?: OssUploadPolicy | null, namePrefix = '') {
  const { host, dir, ...policy } = ossData ?? (await requestUploadPolicy())
  const name = `u${namePrefix}${Date.now()}${randString(8)}.png`

  const form = new FormData()
  form.append('key', dir + name)
  form.append('OSSAccessKeyId', policy.accessid)
  form.append('success_action_status', '200')
  form.append('callback', '')
  form.append('policy', policy.policy)
  form.append('signature', policy.signature)
  form.append('file', dataURLtoFile(photo, randString(8)))
  await httpUpload(formatUrlProtocl(host), form)
  return `${host}/${dir}${name}`
}

/** Lets the user choose a picture, uploads it and returns its URL. */
export async function uploadImage(
  namePrefix = '',
  ossData?: OssUploadPolicy | null,
  camera = false,
) {
  const photo = await choosePhotoNew(camera)
  return photo && storePhoto(photo, ossData, namePrefix)
}

/** Requests permission for an upload. The server expects this request without the usual fields, such as the token. */
const requestUploadPolicy = async () =>
  resultOf(await request<OssUploadPolicy>(SERVER.url, { method: 'getOssParam' }))

/** Like `uploadImage`, but shows a loading toast. Returns nothing if the upload fails. */
export async function uploadImageNew(
  namePrefix = '',
  ossData?: OssUploadPolicy | null,
  camera = false,
) {
  lxapp.showLoading(PLEASE_WAIT)
  try {
    return await uploadImage(namePrefix, ossData, camera)
  } catch {
    return undefined
  } finally {
    lxapp.hideLoading()
  }
}
