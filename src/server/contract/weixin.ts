import type { Done, Method } from '@/core/protocol'

/** One of the company's WeChat applications, by its kind. */
type AppMethod<Result> = Method<{ app_type: number }, Result>

/** The company's applications on WeChat's platform for service providers. */
export interface WeiXinMethods {
  getWXThirdParam: Method<object, unknown>
  getWXThirdApp: AppMethod<unknown>
  clearWXThirdApp: AppMethod<Done>
  wxUploadCode: AppMethod<Done>
  getWXThirdTemplate: Method<object, unknown>
  makeWXThirdTemplate: Method<object, Done>
  saveWXThirdTemplate: Method<{ templates: unknown }, Done>
  /** Answers the open id of whoever signed in with the code. */
  getWXThirdCode: Method<{ code: string; wx_app_id: string }, string>
}
