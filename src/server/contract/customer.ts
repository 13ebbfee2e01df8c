import type { ClientLinker } from '@/core/session'
import type { Done, Method } from '@/core/protocol'

/** A delivery address to save; one without an id is new. */
export type AddressToSave = Omit<ClientLinker, 'id' | 'ismain'> & {
  id?: number
  ismain: number | boolean
}

/** A payment bill that is to be paid online. */
export interface PayOrder {
  /** In WeChat's browser (1), or on a page that the phone opens (3). */
  mode: number
  /** WeChat (0) or Alipay (1). */
  type: number
  billid: number
  sumto: number
}

/** What WeChat's browser needs to ask for the payment. */
export interface WeiXinPay {
  timeStamp: string
  nonceStr: string
  package: string
  paySign: string
}

/** What nothing reads yet stays as the server sends it. */
export interface CustomerMethods {
  /** Answers the id of the address. */
  plqSaveClientLinker: Method<AddressToSave, number>
  plqIsMainClientLinker: Method<{ id: number }, Done>
  plqDeleteClientLinker: Method<{ id: number }, Done>
  getClientLinkerList: Method<{ client_id: number }, unknown>

  /** The freight to a place: `value` pieces or kilograms of goods worth `sumto`. */
  calcExpress: Method<
    { areacode: string; deliverymode: number; value: number; sumto: number },
    number
  >

  /** Answers the page to pay on: `mweb_url` with WeChat, `url` with Alipay. */
  kvsPayOrder: Method<PayOrder, { mweb_url?: string; url?: string }>
  kvsThirdPayOrder: Method<PayOrder & { openid: string }, WeiXinPay>

  plqWareFollow: Method<{ ware_id: number; follow: number }, Done>
  plqClientRegist: Method<
    {
      tenant_app_id: number
      accountname: string
      code: string
      groomer_id: number
      client_id: number
      open_id: string
    },
    unknown
  >
  plqSaveClientOperatorInfo: Method<
    { accountname: string; code: string; name: string; accountpwd: string },
    Done
  >
  plqClientForgetPwd: Method<{ account_name: string; code: string; password: string }, Done>
  saveClientOpreator: Method<object, Done>
  saveClientOpreatorHeader: Method<object, Done>
  saveClientOpreatorPassword: Method<object, Done>
  askBindClientOperator: Method<{ mobile: string; client_id: number }, unknown>
  plqGetGroomerInfo: Method<{ groomer_id: number; groomer_no: string }, unknown>
  plqGetAppList: Method<
    { tenant_id: number; tenant_app_id: number; app_id: number; app_no: string },
    unknown
  >
  plqGetVipList: Method<object, unknown>
  getPointDetail: Method<object, unknown>
  plqCustomerVerify: Method<object, unknown>
}
