import {
  DEVICE_APP,
  DEVICE_PC,
  DEVICE_WX,
  DEVICE_WX_LITE,
  SYSTEM_ANDROID,
  SYSTEM_IOS,
} from '../constants'
import { container } from '../platform/container'
import { inMiniProgram, inWeiXin } from '../platform/weixin'
import { urlParam } from './url'

export const isApp = () => container.isPresent
export const isWeiXin = inWeiXin
export const isWXMini = inMiniProgram
export const isWXWeb = () => isWeiXin() && !isWXMini()

/** Whether the client can scan barcodes and take pictures here. If not, pages hide these buttons. */
export const hasCamera = () => isApp() || isWeiXin()

/** Where the client runs, as a number for the server: in the phone app, in WeChat, or in a browser. */
export function getDevice(): number {
  if (isApp()) return DEVICE_APP
  if (isWXMini()) return DEVICE_WX_LITE
  return isWXWeb() ? DEVICE_WX : DEVICE_PC
}

export const getSystem = () => (container.systemType === 'ios' ? SYSTEM_IOS : SYSTEM_ANDROID)
export const getWidth = () => document.documentElement.clientWidth || innerWidth
export const isTest = () => (urlParam().test === undefined ? 0 : 1)
export const fullScreen = () => document.documentElement.requestFullscreen()

/** Whether the browser supports a file type. Example for PDF files: `getBrowerMine('suffixes', 'pdf')`. */
export const getBrowerMine = (property: keyof MimeType, value: string) =>
  [...navigator.mimeTypes].some((type) => type[property] === value)

/** Whether pages leave space for the phone's status bar. At present, no page does. */
export const getFixBar = () => false
