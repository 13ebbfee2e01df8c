import type { ClientLinker } from '@/core/session'
import type { Done, Method } from '@/core/protocol'

/** A delivery address to save. Without an id it is new. */
export type AddressToSave = Omit<ClientLinker, 'id' | 'ismain'> & {
  id?: number
  ismain: number | boolean
}

/** A request to pay online. `billid` is the payment bill. */
export interface PayOrder {
  /** 1: inside WeChat, 3: on a payment page that the phone opens. */
  mode: number
  /** 0: WeChat, 1: Alipay. */
  type: number
  billid: number
  sumto: number
}

/** Signed data that WeChat's browser needs to start the payment. */
export interface WeiXinPay {
  timeStamp: string
  nonceStr: string
  package: string
  paySign: string
}

/** The type `unknown` stands for results that the client does not use yet. */
export interface CustomerMethods {
  /** Returns the id of the address. */
  plqSaveClientLinker: Method<AddressToSave, number>
  plqIsMainClientLinker: Method<{ id: number }, Done>
  plqDeleteClientLinker: Method<{ id: number }, Done>
  getClientLinkerList: Method<{ client_id: number }, unknown>

  /**
   * Returns the freight to a region. `value` is the number of pieces or the weight in kg, `sumto` the price of the
   * goods.
   */
  calcExpress: Method<
    { areacode: string; deliverymode: number; value: number; sumto: number },
    number
  >

  /** Returns the address of the payment page: `mweb_url` for WeChat, `url` for Alipay. */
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
