import type { Done, Method } from '@/core/protocol'

/** A method for one of the company's WeChat applications, e.g. its mini program. */
type AppMethod<Result> = Method<{ app_type: number }, Result>

/** Methods for the company's applications on WeChat's platform for service providers. */
export interface WeiXinMethods {
  getWXThirdParam: Method<object, unknown>
  getWXThirdApp: AppMethod<unknown>
  clearWXThirdApp: AppMethod<Done>
  wxUploadCode: AppMethod<Done>
  getWXThirdTemplate: Method<object, unknown>
  makeWXThirdTemplate: Method<object, Done>
  saveWXThirdTemplate: Method<{ templates: unknown }, Done>
  /** Returns the open id of the user to whom WeChat issued the code. */
  getWXThirdCode: Method<{ code: string; wx_app_id: string }, string>
}
