/*
 * Requests master data from the server (goods, card types, stores, accounts, freight) and sends
 * changes back. Most exports are ready-made senders that pass their values on unchanged. The few
 * written out as functions merge fixed arguments into the caller's options or finish the answer
 * before returning it. `getTreeData` goes through `getBasicList`, while the category filter for
 * lists has a request of its own.
 */
import { sortAssign } from '@/trade'
import {
  BASIC_LIST_DOWN,
  CARD_TYPE_RIGHT_CONSUME_GROOM_POINT,
  CARD_TYPE_RIGHT_CONSUME_POINT,
  CARD_TYPE_RIGHT_DISCOUNT,
  CARD_TYPE_RIGHT_GROOM_POINT,
  CARD_TYPE_RIGHT_POINT,
  CARD_TYPE_RIGHT_PRICE,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_CARD_TYPE,
} from '@/core/constants'
import { command, positionalMethod, recordMethod } from './methodBuilders'
import type { Basic, BasicListOptions } from './contract'

const requestBasicList = recordMethod('getBasicList')

/**
 * Loads records of one type (`basictype`), e.g. goods or customers. `type` is one of `BASIC_LIST_*`. Card types also
 * get flags for some of the benefits that they grant, e.g. `rightdiscount`.
 */
export async function getBasicList(basictype: number, type: number, param: BasicListOptions = {}) {
  // `Object.assign` writes into the caller's own `param`, and `basictype` and `type` win over
  // members of the same name. `getTreeData(t)` thus sends `subtype: t` together with the two added
  // members.
  const result = await requestBasicList(Object.assign(param, { basictype, type }))
  // The flags are set on the loaded records themselves, so the same `result` is returned. An
  // answer without `detail` passes through untouched.
  if (basictype === KVS_BASICTYPE_CARD_TYPE) result?.detail?.forEach(addRightFlags)
  return result
}

/**
 * Maps a `righttype` to the name of its flag. The value type includes `undefined` because a card
 * type can grant rights that have no flag here.
 */
const rightFlags: Record<number, string | undefined> = {
  [CARD_TYPE_RIGHT_DISCOUNT]: 'rightdiscount',
  [CARD_TYPE_RIGHT_PRICE]: 'rightprice',
  [CARD_TYPE_RIGHT_POINT]: 'rightpoint',
  [CARD_TYPE_RIGHT_CONSUME_POINT]: 'rightconsumepoint',
  [CARD_TYPE_RIGHT_GROOM_POINT]: 'rightgroompoint',
  [CARD_TYPE_RIGHT_CONSUME_GROOM_POINT]: 'rightconsumegroompoint',
}

function addRightFlags(cardType: Basic) {
  // A card type without rights gets an empty list, so the loop below and later readers can iterate
  // over it.
  cardType.right ??= []
  const rights = cardType.right as { righttype: number }[]
  for (const { righttype } of rights) {
    const flag = rightFlags[righttype]
    // Flags are only ever set to true. A right that is not granted leaves its flag undefined, not
    // false.
    if (flag) cardType[flag] = true
  }
}

/** Loads categories for one type of record, e.g. the goods categories for `KVS_BASICTYPE_WARE`. */
export const getTreeData = (type: number) =>
  getBasicList(KVS_BASICTYPE_ASSIGN, BASIC_LIST_DOWN, { subtype: type })

const requestListPlug = positionalMethod('getListPlug', 'actionid')
/**
 * Loads the categories, e.g. of goods, for filtering the list that the action `actionid` opens. Each category is
 * followed by its subcategories.
 */
export async function getListPlug(actionid: number) {
  // The answer may be null or lack `assign`, and is then returned as it came.
  const result = await requestListPlug(actionid)
  if (result?.assign) result.assign = sortAssign(result.assign)
  return result
}

const requestBasic = recordMethod('searchBasic')
/** Finds a record by its code, name, barcode or id, depending on `searchtype`. */
export const searchBasic = (
  basictype: number,
  searchtype: number,
  searchstr: string | number,
  param: object = {},
) => requestBasic(Object.assign(param, { basictype, searchtype, searchstr }))

const requestBasicEdit = recordMethod('getBasicEdit')
export const getBasicEdit = (param: object = {}) => requestBasicEdit(param)
export const saveBasic = command.record('saveBasic')
/**
 * The names fix the order of the arguments: `deleteBasic(308, 9)` sends `basictype` 308 and
 * `basicid` 9.
 */
export const deleteBasic = command.positional('deleteBasic', 'basictype', 'basicid')
export const changeBasicState = command.positional(
  'changeBasicState',
  'basictype',
  'basicid',
  'state',
)

/**
 * As in `searchBasic`, the named arguments of `basicBatch` overwrite equal names in `param`.
 */
const sendBatch = command.record('basicBatch')
export const basicBatch = (
  basictype: number,
  actiontype: number,
  basics: unknown,
  param: object = {},
) => sendBatch(Object.assign(param, { basictype, actiontype, basics }))

export const importBasic = command.positional(
  'importBasic',
  'actionid',
  'basictype',
  'file',
  'synctype',
)
export const getImportResult = positionalMethod('getImportResult', 'logid')
export const getUploadParam = positionalMethod('getUploadParam')
export const getAlbumList = positionalMethod('getAlbumList')

export const saveStore = command.positional(
  'saveStore',
  'basicid',
  'lng',
  'lat',
  'home_page',
  'plq_ware_style',
)
export const saveTenant = command.record('saveTenant')
export const saveTenantApp = command.record('saveTenantApp')

export const getAccountList = positionalMethod('getAccountList', 'accounttype')
export const updateAccountInit = command.positional('updateAccountInit', 'account_id', 'sumto00')

export const removeAccountName = command.positional('removeAccountName', 'client_id')
export const activateAccountName = command.positional('activateAccountName', 'client_id')
export const getClientByAccountName = positionalMethod('getClientByAccountName', 'accountname')
/**
 * All six values are numbers, so the compiler cannot notice two swapped amounts. Callers must keep
 * exactly this order.
 */
export const updateClientInit = command.positional(
  'updateClientInit',
  'client_id',
  'receivesumto00',
  'prereceivesumto00',
  'payablesumto00',
  'prepayablesumto00',
  'balancesumto00',
)

export const getFreightList = positionalMethod('getFreightList', 'mode')
export const getFreightEdit = positionalMethod('getFreightEdit', 'id')
export const saveFreights = command.record('saveFreights')
export const deleteFreight = command.positional('deleteFreight', 'id')
