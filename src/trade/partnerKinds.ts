import {
  CLIENT_TYPE_CUSTOMER,
  CLIENT_TYPE_EXPRESS,
  CLIENT_TYPE_JOIN,
  CLIENT_TYPE_PROVIDER,
  CLIENT_TYPE_SHOP,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_EXPRESS,
  KVS_BASICTYPE_JOIN,
  KVS_BASICTYPE_PROVIDER,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STORE,
} from '@/core/constants'

/**
 * Customers, suppliers, carriers and shops are all stored as partners. A partner's kind (`CLIENT_TYPE_...`) tells which
 * of these a partner is. This table lists the kinds of partners for each type of records (`KVS_BASICTYPE_...`).
 */
export const partnerKinds: Record<number, number[] | undefined> = {
  [KVS_BASICTYPE_CUSTOMER]: [CLIENT_TYPE_CUSTOMER],
  [KVS_BASICTYPE_PROVIDER]: [CLIENT_TYPE_PROVIDER],
  [KVS_BASICTYPE_EXPRESS]: [CLIENT_TYPE_EXPRESS],
  [KVS_BASICTYPE_SHOP]: [CLIENT_TYPE_SHOP],
  [KVS_BASICTYPE_JOIN]: [CLIENT_TYPE_JOIN],
  [KVS_BASICTYPE_STORE]: [CLIENT_TYPE_SHOP, CLIENT_TYPE_JOIN],
}
