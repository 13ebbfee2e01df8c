/*
 * Maps server methods for operators, their limits and their notices to the types of their data and
 * results, as a part of `ServerMethods`.
 */
import type { Done, Method } from '@/core/protocol'

/** The type `unknown` stands for results that the client does not use yet. */
export interface OperatorMethods {
  /**
   * `object` accepts any non-primitive value, so the compiler does not check which fields are
   * sent.
   */
  checkOperator: Method<object, unknown>
  getOperatorList: Method<object, unknown>
  getOperatorSelect: Method<object, unknown>
  setOperatorStore: Method<object, Done>
  setOperatorName: Method<{ name: string }, Done>
  operatorDelete: Method<{ delete_operator_id: number }, Done>
  operatorSelect: Method<{ select_operator_id: number }, Done>
  getLimits: Method<{ operator_id: number }, unknown>
  setLimits: Method<{ operator_id: number; data: unknown }, Done>
  /**
   * Both ids are plain numbers, so swapping them still compiles.
   */
  copyLimit: Method<{ source_operator_id: number; dest_operator_id: number }, Done>
  tenantCreateInvite: Method<object, unknown>
  loadTenantAppList: Method<{ app_id: number; app_no: string; all: boolean }, unknown>
  getOperatorNoticeList: Method<object, unknown>
  getOperatorNoticeView: Method<{ notice_id: number }, unknown>
}
