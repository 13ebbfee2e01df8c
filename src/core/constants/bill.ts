// Types of bills for purchases, sales, stock and money. BACK means that goods are returned.
export const KVS_BILLTYPE_BUY = 15001
export const KVS_BILLTYPE_BUY_BACK = 15002
export const KVS_BILLTYPE_PAY = 15003
export const KVS_BILLTYPE_SALE = 15004
export const KVS_BILLTYPE_SALE_BACK = 15005
export const KVS_BILLTYPE_GATHER = 15006
export const KVS_BILLTYPE_RECHARGE = 15007
export const KVS_BILLTYPE_EXPENSE = 15008
export const KVS_BILLTYPE_LOSE = 15009
export const KVS_BILLTYPE_GET = 15010
export const KVS_BILLTYPE_FUND_ADD = 15011
export const KVS_BILLTYPE_FUND_DEC = 15012
export const KVS_BILLTYPE_RECEIVE_ADD = 15013
export const KVS_BILLTYPE_RECEIVE_DEC = 15014
export const KVS_BILLTYPE_PAYABLE_ADD = 15015
export const KVS_BILLTYPE_PAYABLE_DEC = 15016
export const KVS_BILLTYPE_ALLOT = 15017
export const KVS_BILLTYPE_SAVE_RECHARGE = 15018
export const KVS_BILLTYPE_ACCOUNT = 15019
export const KVS_BILLTYPE_INCOME = 15020
export const KVS_BILLTYPE_RETAIL = 15021
export const KVS_BILLTYPE_RETAIL_BACK = 15022
export const KVS_BILLTYPE_CARD_CHANGE = 15023
export const KVS_BILLTYPE_CASH_COUPON_RECHARGE = 15024
export const KVS_BILLTYPE_PREFER_COUPON_RECHARGE = 15025
export const KVS_BILLTYPE_CHECK = 16001

// Types of bills for customers' orders, returns, deliveries and payments
export const PLQ_ORDER_BILLTYPE = 10001
export const PLQ_BACK_BILLTYPE = 10002
export const PLQ_OUT_BILLTYPE = 10003
export const PLQ_GATHER_BILLTYPE = 10004
export const PLQ_BALANCE_CASH_BILLTYPE = 10007

export const PLQ_PAYMODE_NO = 0
export const PLQ_PAYMODE_BALANCE = 1
export const PLQ_PAYMODE_BANK = 2
export const PLQ_PAYMODE_WEIXIN = 3
export const PLQ_PAYMODE_ALIPAY = 4
export const PLQ_PAYMODE_POINT = 5
export const PLQ_PAYMODE_CASH = 6
export const PLQ_PAYMODE_DEBIT = 7
export const PLQ_PAYMODE_FACE = 8

export const PLQ_GATHERMODE_BALANCE = 0
export const PLQ_GATHERMODE_ORDER = 1

export const PLQ_REFUND_BILLTYPE = 10005
export const PLQ_POINT_CASH_BILLTYPE = 10006

// States of a bill: new, draft, prices confirmed, approved, taken from the stock, sent, and received. Other states:
// cancelled, completed (OVER), completed by force, and reversed by another bill (RED).
export const BILL_STATE_TEMP = 1
export const BILL_STATE_DRAFT = 2
export const BILL_STATE_PRICEED = 3
export const BILL_STATE_CHECKED = 4
export const BILL_STATE_STOCKED = 5
export const BILL_STATE_SENDED = 6
export const BILL_STATE_RECEIVED = 7
export const BILL_STATE_CANCEL = 1001
export const BILL_STATE_OVER = 1002
export const BILL_STATE_FORCEOVER = 1003
export const BILL_STATE_RED = 1004

// What a bill's page does after the bill was saved
export const BILL_SAVE_AFTER_CLOSE = 0
export const BILL_SAVE_AFTER_NEW = 1
export const BILL_SAVE_AFTER_RELOAD = 2

// Kinds of rows in a bill. PREFER is a discount, CHARGE an extra charge, and EXPRESS_PAYMENT the freight.
// Bills without goods, such as expenses, have ACCOUNT rows: an amount for each account.
export const BILL_ORIENTATION_WARE_IN = 1001
export const BILL_ORIENTATION_WARE_OUT = 1002
export const BILL_ORIENTATION_PAYMENT = 1101
export const BILL_ORIENTATION_PREFER = 1102
export const BILL_ORIENTATION_ACCOUNT = 1103
export const BILL_ORIENTATION_CHARGE = 1104
export const BILL_ORIENTATION_EXPRESS_PAYMENT = 1105

export const BILL_DETAIL_STATE_NORMAL = 0
export const BILL_DETAIL_STATE_GIVE = 1
export const BILL_DETAIL_STATE_PROMOTE = 2
export const BILL_DETAIL_STATE_PROMOTE_GIVE = 3

export const PAY_STATE_NO_PAY = 1
export const PAY_STATE_PART_PAY = 2
export const PAY_STATE_ALL_PAY = 3
export const PAY_STATE_CANCEL = 4

export const DELIVERY_EXPRESS = 0
export const DELIVERY_SENDHOME = 1
export const DELIVERY_GETSELF = 2
export const DELIVERY_LOGIST = 3
export const DELIVERY_OTHER = 4

// Who made a bill: a member of the staff (PERSON) or the customer (CLIENT)
export const CREATE_TYPE_PERSON = 0
export const CREATE_TYPE_CLIENT = 1

// How the total of a retail sale is rounded: not at all, always down (CUT), or to the nearest value (FAIL)
export const RETIAL_DECIMAL_MODE_NONE = 0
export const RETIAL_DECIMAL_MODE_CUT = 1
export const RETIAL_DECIMAL_MODE_FAIL = 2

export const BILL_CONTROL_COMMON = 0
export const BILL_CONTROL_GRID_WARE = 1
export const BILL_CONTROL_GRID_ACCOUNT = 2

export const WARE_MODE_IN = 0
export const WARE_MODE_OUT = 1

export const BATCH_MODE_NONE = 0
export const BATCH_MODE_INPUT = 1
export const BATCH_MODE_SELECT = 2
export const BATCH_MODE_INPUT_SELECT = 3

export const SERIAL_MODE_NONE = 0
export const SERIAL_MODE_INPUT = 1
export const SERIAL_MODE_SELECT = 2

export const PACKAGE_DATA_SAVE = 0
export const PACKAGE_DATA_PRINT = 1
