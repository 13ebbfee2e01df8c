/*
 * Turns compact tables of record types into action records, and finds an action's id again from a
 * record type and an operation. One row of `recordKinds` becomes five actions in
 * `createActionsForKind`, while `getBasicAction` searches the same rows for an id. Both paths
 * compute ids with `actionIdsOf`, so the id that is looked up matches the one that was registered.
 * Stores, the general lists and the single card operations do not fit the pattern of five and have
 * tables of their own. The order of the tables matters, because the registry keeps the last of
 * several actions with the same id.
 */
import {
  ACCOUNT_TYPE_BANK,
  ACCOUNT_TYPE_CASH,
  ACCOUNT_TYPE_EXPEND,
  ACCOUNT_TYPE_INCOME,
  ACTION_ACCOUNT_LIST,
  ACTION_AD_BANNER_LIST,
  ACTION_AD_FAST_LIST,
  ACTION_AD_GROOM_LIST,
  ACTION_AREA_LIST,
  ACTION_ASSIGN_CUSTOMER_LIST,
  ACTION_ASSIGN_PROVIDER_LIST,
  ACTION_ASSIGN_WARE_LIST,
  ACTION_BANK_LIST,
  ACTION_BILLTYPE_SELECT,
  ACTION_BILL_TAG_LIST,
  ACTION_BRANCH_LIST,
  ACTION_BRAND_LIST,
  ACTION_CARD_ADD_SERVICE,
  ACTION_CARD_CHANGE_NAME,
  ACTION_CARD_DEC_SERVICE,
  ACTION_CARD_DELAY,
  ACTION_CARD_DELETE,
  ACTION_CARD_LIST,
  ACTION_CARD_LOSE,
  ACTION_CARD_PASSWORD,
  ACTION_CARD_POINT_CHANGE,
  ACTION_CARD_POINT_SAVE,
  ACTION_CARD_SERVICE,
  ACTION_CARD_STOP,
  ACTION_CARD_TYPE_LIST,
  ACTION_CARD_UNLOSE,
  ACTION_CARD_UNSTOP,
  ACTION_CARD_UPGRADE,
  ACTION_CASH_COUPON_LIST,
  ACTION_CASH_LIST,
  ACTION_CLIENT_LIST,
  ACTION_CUSTOMER_KIND_LIST,
  ACTION_CUSTOMER_LIST,
  ACTION_CUSTOMER_SERVICE_ADD,
  ACTION_CUSTOMER_SERVICE_DEL,
  ACTION_CUSTOMER_SERVICE_EDIT,
  ACTION_CUSTOMER_SERVICE_LIST,
  ACTION_CUSTOMER_SERVICE_STOP,
  ACTION_EXPEND_LIST,
  ACTION_EXPRESS_LIST,
  ACTION_GATHER_MONEY,
  ACTION_INCOME_LIST,
  ACTION_JOIN_LIST,
  ACTION_PAGE_LIST,
  ACTION_PERSON_LIST,
  ACTION_POSITION_LIST,
  ACTION_PREFER_COUPON_TYPE_LIST,
  ACTION_PROMOTE_LIST,
  ACTION_PROP_LIST,
  ACTION_PROVIDER_LIST,
  ACTION_SAVE_LIST,
  ACTION_SHIFT_LIST,
  ACTION_SHOP_LIST,
  ACTION_STOCK_LIST,
  ACTION_STORE_EDIT,
  ACTION_STORE_LIST,
  ACTION_TYPE_ADD,
  ACTION_TYPE_DEL,
  ACTION_TYPE_EDIT,
  ACTION_TYPE_LIST,
  ACTION_TYPE_STOP,
  ACTION_WARE_LIST,
  ACTION_WARE_TAG_LIST,
  FIRST_AD,
  FIRST_FAST,
  FIRST_WARE,
  KVS_BASICTYPE_ACCOUNT,
  KVS_BASICTYPE_AD,
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BILL_TAG,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_CARD,
  KVS_BASICTYPE_CARD_TYPE,
  KVS_BASICTYPE_CASH_COUPON,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_EXPRESS,
  KVS_BASICTYPE_JOIN,
  KVS_BASICTYPE_PAGE,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_PREFER_COUPON_TYPE,
  KVS_BASICTYPE_PROMOTE,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROVIDER,
  KVS_BASICTYPE_SAVE,
  KVS_BASICTYPE_SHIFT,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_STORE,
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
} from '@/core/constants'
import { createAction, type ActionRecord, type ActionRow } from './row'

/**
 * A type of records with five actions: list, edit, add, delete and deactivate. `listAction` is the id of the first
 * action. `actionIdsOf` returns all five ids.
 */
type RecordKind = [
  listAction: number,
  title: string,
  shortName: string,
  basictype: number,
  keys?: { subtype?: number; accounttype?: number },
]

/**
 * The operations that callers of `getBasicAction` can ask for. Deactivating is left out: "stop"
 * ids are registered as actions, but cannot be looked up this way.
 */
export type RecordOperation = 'list' | 'edit' | 'add' | 'del'
type ActionIds = Record<RecordOperation | 'stop', number>

/** The ids of the five actions for a type of records are usually consecutive. These are the exceptions. */
const separateActionIds: Record<number, Partial<ActionIds> | undefined> = {
  [KVS_BASICTYPE_CLIENT_SERVICE]: {
    edit: ACTION_CUSTOMER_SERVICE_EDIT,
    add: ACTION_CUSTOMER_SERVICE_ADD,
    del: ACTION_CUSTOMER_SERVICE_DEL,
    stop: ACTION_CUSTOMER_SERVICE_STOP,
  },
  [KVS_BASICTYPE_CARD]: { stop: ACTION_CARD_STOP },
}

/**
 * Each row takes up its list id and, apart from the exceptions in `separateActionIds`, the four
 * ids after it, so a new row needs a free run of ids. The title names the list; the short name
 * starts the other four titles, e.g. '商品' gives '商品编辑'. A type can have several rows, told apart
 * by `subtype` or `accounttype`.
 */
const recordKinds: RecordKind[] = [
  [ACTION_WARE_LIST, '商品信息', '商品', KVS_BASICTYPE_WARE],
  [
    ACTION_ASSIGN_WARE_LIST,
    '商品分类',
    '商品分类',
    KVS_BASICTYPE_ASSIGN,
    { subtype: KVS_BASICTYPE_WARE },
  ],
  [
    ACTION_ASSIGN_CUSTOMER_LIST,
    '客户分类',
    '客户分类',
    KVS_BASICTYPE_ASSIGN,
    { subtype: KVS_BASICTYPE_CUSTOMER },
  ],
  [
    ACTION_ASSIGN_PROVIDER_LIST,
    '供应商分类',
    '供应商分类',
    KVS_BASICTYPE_ASSIGN,
    { subtype: KVS_BASICTYPE_PROVIDER },
  ],
  [ACTION_PROP_LIST, '属性管理', '属性管理', KVS_BASICTYPE_PROP],
  [ACTION_BRAND_LIST, '商品品牌', '商品品牌', KVS_BASICTYPE_BRAND],
  [ACTION_WARE_TAG_LIST, '商品标签', '商品标签', KVS_BASICTYPE_WARE_TAG],
  [ACTION_BILL_TAG_LIST, '单据标签', '单据标签', KVS_BASICTYPE_BILL_TAG],
  [ACTION_CUSTOMER_LIST, '客户信息', '客户', KVS_BASICTYPE_CUSTOMER],
  [ACTION_CUSTOMER_KIND_LIST, '客户等级', '客户等级', KVS_BASICTYPE_CLIENT_KIND],
  [ACTION_CUSTOMER_SERVICE_LIST, '服务区域', '服务区域', KVS_BASICTYPE_CLIENT_SERVICE],
  [ACTION_PROVIDER_LIST, '供应商信息', '供应商', KVS_BASICTYPE_PROVIDER],
  [ACTION_SHOP_LIST, '自营店信息', '自营店', KVS_BASICTYPE_SHOP],
  [ACTION_JOIN_LIST, '加盟店信息', '加盟店', KVS_BASICTYPE_JOIN],
  [ACTION_EXPRESS_LIST, '物流公司', '物流公司', KVS_BASICTYPE_EXPRESS],
  [ACTION_STOCK_LIST, '仓库信息', '仓库', KVS_BASICTYPE_STOCK],
  [ACTION_POSITION_LIST, '货位信息', '货位', KVS_BASICTYPE_POSITION],
  [ACTION_AREA_LIST, '归属地区', '地区', KVS_BASICTYPE_AREA],
  [ACTION_PERSON_LIST, '职员信息', '职员', KVS_BASICTYPE_PERSON],
  [ACTION_BRANCH_LIST, '部门信息', '部门', KVS_BASICTYPE_BRANCH],
  [ACTION_CASH_LIST, '现金信息', '现金', KVS_BASICTYPE_ACCOUNT, { accounttype: ACCOUNT_TYPE_CASH }],
  [ACTION_BANK_LIST, '银行信息', '银行', KVS_BASICTYPE_ACCOUNT, { accounttype: ACCOUNT_TYPE_BANK }],
  [
    ACTION_EXPEND_LIST,
    '费用支出信息',
    '费用支出',
    KVS_BASICTYPE_ACCOUNT,
    { accounttype: ACCOUNT_TYPE_EXPEND },
  ],
  [
    ACTION_INCOME_LIST,
    '其它收入信息',
    '其它收入',
    KVS_BASICTYPE_ACCOUNT,
    { accounttype: ACCOUNT_TYPE_INCOME },
  ],
  [ACTION_SHIFT_LIST, '班次信息', '班次', KVS_BASICTYPE_SHIFT],
  [ACTION_SAVE_LIST, '储值卡信息', '储值卡', KVS_BASICTYPE_SAVE],
  [ACTION_CASH_COUPON_LIST, '代金券信息', '代金券', KVS_BASICTYPE_CASH_COUPON],
  [ACTION_PREFER_COUPON_TYPE_LIST, '优惠券信息', '优惠券', KVS_BASICTYPE_PREFER_COUPON_TYPE],
  [ACTION_CARD_TYPE_LIST, '会员卡类型', '会员卡类型', KVS_BASICTYPE_CARD_TYPE],
  [ACTION_CARD_LIST, '会员卡信息', '会员卡', KVS_BASICTYPE_CARD],
  [ACTION_PROMOTE_LIST, '促销信息', '促销', KVS_BASICTYPE_PROMOTE],
  [ACTION_PAGE_LIST, '页面信息', '页面', KVS_BASICTYPE_PAGE],
  [ACTION_AD_BANNER_LIST, '广告信息', '广告', KVS_BASICTYPE_AD, { subtype: FIRST_AD }],
  [ACTION_AD_FAST_LIST, '链接信息', '链接', KVS_BASICTYPE_AD, { subtype: FIRST_FAST }],
  [ACTION_AD_GROOM_LIST, '推荐商品', '推荐', KVS_BASICTYPE_AD, { subtype: FIRST_WARE }],
]

/** Returns the ids of the actions that list, edit, add, delete, and deactivate ("stop") records of this type. */
function actionIdsOf(basictype: number, list: number): ActionIds {
  // The offsets are fixed: a list id of 97 gives 98 for edit, 99 for add, 100 for delete and 101
  // for deactivate.
  const consecutiveIds = { list, edit: list + 1, add: list + 2, del: list + 3, stop: list + 4 }
  // The exceptions are spread last so that they replace the computed ids; a type without
  // exceptions keeps all five. They are keyed by `basictype` alone, so an exception for a type
  // with several rows, such as accounts, would give all those rows the same id.
  return { ...consecutiveIds, ...separateActionIds[basictype] }
}

/** For actions that open no page and are only permissions that users can be given. */
const NO_PAGE = ''

function createActionsForKind(kind: RecordKind): ActionRecord[] {
  const [listAction, title, shortName, basictype, keys = {}] = kind
  const ids = actionIdsOf(basictype, listAction)
  // `createAction` copies these keys into each record, so the five records do not share one
  // parameter object.
  const param = { basictype, ...keys }
  // The list page can show several types of accounts, so its `accounttype` is an array.
  const listParam = keys.accounttype ? { ...param, accounttype: [keys.accounttype] } : param
  // Edit and add open the same page with the same keys, so `actiontype` is what tells that page's
  // parameters apart. Delete and deactivate get no `m_page`, and `runAction` therefore opens
  // nothing for them.
  return [
    createAction([ids.list, title, 'basicList', listParam], ACTION_TYPE_LIST),
    createAction([ids.edit, shortName + '编辑', 'basicEdit', param], ACTION_TYPE_EDIT),
    createAction([ids.add, shortName + '新增', 'basicEdit', param], ACTION_TYPE_ADD),
    createAction([ids.del, shortName + '删除', NO_PAGE, param], ACTION_TYPE_DEL),
    createAction([ids.stop, shortName + '启停用', NO_PAGE, param], ACTION_TYPE_STOP),
  ]
}

/**
 * Lists without a matching set of five actions. The account list carries no `accounttype`, and
 * `getBasicAction` falls back to it when it cannot pick a specific kind of account.
 */
const otherLists: ActionRow[] = [
  [ACTION_STORE_LIST, '店铺信息', 'basicList', { basictype: KVS_BASICTYPE_STORE }],
  [ACTION_CLIENT_LIST, '往来单位信息', 'basicList', { basictype: KVS_BASICTYPE_CLIENT }],
  [ACTION_ACCOUNT_LIST, '科目信息', 'basicList', { basictype: KVS_BASICTYPE_ACCOUNT }],
]

/**
 * Rows without a page become pure permissions, and all rows get the default action type, edit.
 * `ACTION_CARD_STOP` is also the "stop" id of the card row in `recordKinds`, so two records are
 * created for it.
 */
const otherOperations: ActionRow[] = [
  [ACTION_STORE_EDIT, '店铺编辑', 'basicEdit', { basictype: KVS_BASICTYPE_STORE }],
  [ACTION_CARD_ADD_SERVICE, '会员卡充次'],
  [ACTION_CARD_DEC_SERVICE, '会员卡退次'],
  [ACTION_CARD_DELAY, '会员卡延期'],
  [ACTION_CARD_PASSWORD, '修改密码'],
  [ACTION_CARD_UPGRADE, '会员卡升级'],
  [ACTION_CARD_STOP, '会员卡停用'],
  [ACTION_CARD_UNSTOP, '会员卡启用'],
  [ACTION_CARD_LOSE, '会员卡挂失'],
  [ACTION_CARD_UNLOSE, '会员卡补挂'],
  [ACTION_CARD_DELETE, '会员卡消户'],
  [ACTION_CARD_CHANGE_NAME, '会员卡补卡'],
  [ACTION_CARD_POINT_SAVE, '积分转储值'],
  [ACTION_CARD_POINT_CHANGE, '积分兑换'],
  [ACTION_CARD_SERVICE, '会员卡扣次'],
  [ACTION_GATHER_MONEY, '客户收款'],
]

/**
 * `otherOperations` must come after `recordKinds`: for `ACTION_CARD_STOP`, the later record wins
 * in the registry, so the action has the title '会员卡停用' and the type edit instead of '会员卡启停用' and
 * the type stop.
 */
export const createRecordActions = (): ActionRecord[] => [
  ...recordKinds.flatMap(createActionsForKind),
  ...otherLists.map((row) => createAction(row, ACTION_TYPE_LIST)),
  ...otherOperations.map((row) => createAction(row)),
  createAction([ACTION_BILLTYPE_SELECT, '单据筛选', 'billselect'], ACTION_TYPE_ADD),
]

/**
 * These types have rows in `recordKinds`, so their actions exist and can be granted and run by id.
 * `getBasicAction` still answers 0 for them, even for "list".
 */
const unsupportedTypes = [
  KVS_BASICTYPE_CARD_TYPE,
  KVS_BASICTYPE_CARD,
  KVS_BASICTYPE_PAGE,
  KVS_BASICTYPE_AD,
]

/** Returns the id of the action that lists, edits, adds or deletes records of this type, or 0 if there is none. */
export function getBasicAction(
  basictype: number,
  operation: RecordOperation,
  accounttype?: unknown,
): number {
  // Stores have no row in `recordKinds`, so without this early branch the search below would find
  // nothing and even "list" would return 0.
  if (basictype === KVS_BASICTYPE_STORE) {
    if (operation === 'list') return ACTION_STORE_LIST
    return operation === 'edit' ? ACTION_STORE_EDIT : 0
  }

  // A row without an `accounttype` matches on the type alone, whatever the caller passes as the
  // third argument. Account rows also need the same `accounttype`, compared strictly, so the text
  // '101' does not match the number 101. The first matching row wins.
  const kind = recordKinds.find(([, , , type, keys]) => {
    const hasAccountType = !keys?.accounttype || keys.accounttype === accounttype
    return type === basictype && hasAccountType
  })
  const isAccount = basictype === KVS_BASICTYPE_ACCOUNT
  // This has to be decided before the general check for a missing row, which would return 0 for
  // "list" as well. Cash accounts do have a row, but are sent to the general account list all the
  // same.
  const isReadOnlyAccount = isAccount && (!kind || accounttype === ACCOUNT_TYPE_CASH)
  // Cash accounts and accounts of an unknown type can be listed, but not edited.
  if (isReadOnlyAccount) return operation === 'list' ? ACTION_ACCOUNT_LIST : 0
  if (!kind || unsupportedTypes.includes(basictype)) return 0
  const [listAction] = kind
  // For an account row whose list id is 97, "add" returns 99.
  return actionIdsOf(basictype, listAction)[operation]
}
