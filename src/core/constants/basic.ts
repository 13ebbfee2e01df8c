// Kinds of master data, such as goods, customers and stores
export const KVS_BASICTYPE_AREA = 301
/**
 * The numbers lie in three separate ranges, 301 to 378, 1001 to 1005 and 2001 to 2028, with gaps
 * such as 303 and 304. Code that counts from one kind to the next would meet numbers without a
 * constant here.
 */
export const KVS_BASICTYPE_BRANCH = 302
export const KVS_BASICTYPE_PERSON = 305
export const KVS_BASICTYPE_STOCK = 306
export const KVS_BASICTYPE_POSITION = 307
export const KVS_BASICTYPE_WARE = 308
export const KVS_BASICTYPE_ACCOUNT = 309
export const KVS_BASICTYPE_ATTRIB_KIND = 370
export const KVS_BASICTYPE_AD = 372
export const KVS_BASICTYPE_NOTICE = 373
export const KVS_BASICTYPE_IMAGE = 374
export const KVS_BASICTYPE_GROOM = 375
export const KVS_BASICTYPE_PROMOTE = 377
export const KVS_BASICTYPE_PAGE = 378
/**
 * Numbers are unique only within a group: 1001 is also BILL_STATE_CANCEL and
 * BILL_ORIENTATION_WARE_IN. A stored number therefore has meaning only together with the group it
 * belongs to.
 */
export const KVS_BASICTYPE_ASSIGN = 1001
export const KVS_BASICTYPE_CUSTOMER = 1002
export const KVS_BASICTYPE_PROVIDER = 1003
export const KVS_BASICTYPE_CLIENT = 1004
export const KVS_BASICTYPE_SKU = 1005
export const KVS_BASICTYPE_ATTRIB = 2001
export const KVS_BASICTYPE_CLIENT_KIND = 2002
export const KVS_BASICTYPE_CLIENT_SERVICE = 2003
export const KVS_BASICTYPE_NOTICE_TYPE = 2004
export const KVS_BASICTYPE_BRAND = 2005
export const KVS_BASICTYPE_PROP = 2007
export const KVS_BASICTYPE_PROP_VALUE = 2008
export const KVS_BASICTYPE_EXPRESS = 2010
export const KVS_BASICTYPE_CLIENT_LINKER = 2011
export const KVS_BASICTYPE_CLIENT_BANK = 2012
export const KVS_BASICTYPE_WARE_TAG = 2013
/**
 * Types of cards and the cards themselves are separate kinds. Here the type comes directly before
 * its item (2014 and 2015, 2016 and 2017), but PREFER_COUPON is 2025 and its type 2027, so one
 * number cannot be computed from the other.
 */
export const KVS_BASICTYPE_CARD_TYPE = 2014
export const KVS_BASICTYPE_CARD = 2015
export const KVS_BASICTYPE_COUPON_TYPE = 2016
export const KVS_BASICTYPE_COUPON = 2017
export const KVS_BASICTYPE_SHOP = 2019
export const KVS_BASICTYPE_JOIN = 2020
export const KVS_BASICTYPE_STORE = 2021
export const KVS_BASICTYPE_SHIFT = 2022
export const KVS_BASICTYPE_SAVE = 2023
export const KVS_BASICTYPE_CASH_COUPON = 2024
export const KVS_BASICTYPE_PREFER_COUPON = 2025
export const KVS_BASICTYPE_CLIENT_OPERATOR = 2026
export const KVS_BASICTYPE_PREFER_COUPON_TYPE = 2027
export const KVS_BASICTYPE_BILL_TAG = 2028

// Kinds of business partners. COMMON means any kind, EXPRESS carriers, SHOP own shops, and JOIN franchise shops.
export const CLIENT_TYPE_COMMON = 0
/**
 * These numbers are not interchangeable with the kinds of master data above: a customer is 1 here,
 * but 1002 as KVS_BASICTYPE_CUSTOMER.
 */
export const CLIENT_TYPE_CUSTOMER = 1
export const CLIENT_TYPE_PROVIDER = 2
export const CLIENT_TYPE_EXPRESS = 3
export const CLIENT_TYPE_SHOP = 4
export const CLIENT_TYPE_JOIN = 5
export const CLIENT_TYPE_CENTER = 6

// Kinds of accounts. PREFER: discounts, RECEIVE: owed by customers, PAYABLE: owed by the company, PRE_: paid in advance
export const ACCOUNT_TYPE_CASH = 100
export const ACCOUNT_TYPE_BANK = 101
export const ACCOUNT_TYPE_EXPEND = 102
export const ACCOUNT_TYPE_INCOME = 103
export const ACCOUNT_TYPE_PREFER = 104
export const ACCOUNT_TYPE_RECEIVE = 105
export const ACCOUNT_TYPE_PAYABLE = 106
export const ACCOUNT_TYPE_PRE_RECEIVE = 107
export const ACCOUNT_TYPE_PRE_PAYABLE = 108
export const ACCOUNT_TYPE_STOCK_WARE = 109
export const ACCOUNT_TYPE_TAX = 110
export const ACCOUNT_TYPE_SALE_INCOME = 111
export const ACCOUNT_TYPE_SALE_COST = 112
export const ACCOUNT_TYPE_CLIENT_BALANCE = 113
/**
 * As payment modes of a bill, WEIXIN and ALIPAY are 3 and 4 (PLQ_PAYMODE_), and as PAY_TYPE_
 * values 0 and 1. Neither can serve as an account type without a mapping by name.
 */
export const ACCOUNT_TYPE_WEIXIN = 114
export const ACCOUNT_TYPE_ALIPAY = 115
export const ACCOUNT_TYPE_CHARGE = 117
export const ACCOUNT_TYPE_EXPRESS = 118
export const ACCOUNT_TYPE_BUY_DIFF = 119
export const ACCOUNT_TYPE_LOSE = 120
export const ACCOUNT_TYPE_GET = 121
export const ACCOUNT_TYPE_SERVICE_SAVE = 122
export const ACCOUNT_TYPE_POINT_SAVE = 123
export const ACCOUNT_TYPE_CARD_CHANGE = 124
export const ACCOUNT_TYPE_REVENUE = 125
/**
 * 126 to 128 are CONSUMER_TYPE_SAVE to CONSUMER_TYPE_PREFER_COUPON (2 to 4) plus 124. This does
 * not extend to CONSUMER_TYPE_CARD: 1 + 124 is 125, which is ACCOUNT_TYPE_REVENUE.
 */
export const ACCOUNT_TYPE_SAVE = 126
export const ACCOUNT_TYPE_CASH_COUPON = 127
export const ACCOUNT_TYPE_PREFER_COUPON = 128

// Kinds of prices. A STEP price depends on the quantity. A CLIENT_KIND price applies to a group of customers.
export const PRICE_TYPE_INPUT = 0
export const PRICE_TYPE_BUY = 1
export const PRICE_TYPE_RETAIL = 2
export const PRICE_TYPE_ORDER = 3
export const PRICE_TYPE_STEP = 4
export const PRICE_TYPE_CLIENT_KIND = 5
export const PRICE_TYPE_CLIENT = 6
/**
 * Sale price n has the number n + 6, so SALE3 is 9. The prices that a member card grants are
 * numbered differently: CARD_TYPE_RIGHT_PRICE_SALE3 is 5, which would mean a CLIENT_KIND price
 * here.
 */
export const PRICE_TYPE_SALE1 = 7
export const PRICE_TYPE_SALE2 = 8
export const PRICE_TYPE_SALE3 = 9
export const PRICE_TYPE_SALE4 = 10
export const PRICE_TYPE_SALE5 = 11
export const PRICE_TYPE_BUYLIMIT = 12
export const PRICE_TYPE_SALELIMIT = 13
export const PRICE_TYPE_CARD = 14
export const PRICE_TYPE_TRACK = 101

/**
 * 0 is a real choice here, as in FILL_BASIC_SIMPLE and FIRST_AD below, so a test for truthiness
 * would mistake it for a missing value. `hasSameContent` likewise treats a sent 0 and a missing
 * field as equal.
 */
export const BASIC_LIST_SHOW = 0
export const BASIC_LIST_DOWN = 1
export const BASIC_LIST_UPDATE = 2

export const FILL_BASIC_SIMPLE = 0
export const FILL_BASIC_ALL = 1
export const FILL_BASIC_CONFIG = 2

/**
 * This group starts at 1, so 0 matches neither choice.
 */
export const BASIC_SELECT_NEW = 1
export const BASIC_SELECT_FILTER = 2

// What a search text is compared with
export const SEARCH_BY_CODE = 0
export const SEARCH_BY_NAME = 1
export const SEARCH_BY_BARCODE = 2
export const SEARCH_BY_ID = 3

export const FIRST_AD = 0
export const FIRST_FAST = 1
export const FIRST_WARE = 2

/**
 * A CSS colour in hexadecimal: red 255, green 130, blue 26.
 */
export const DEFAULT_TAG_COLOR = '#FF821A'

// Commands that change or delete many records at once
export const BASIC_BATCH_DEL = 0
export const BASIC_BATCH_ASSIGN = 1
export const BASIC_BATCH_START = 2
export const BASIC_BATCH_STOP = 3
/**
 * From 101 on, the name includes the kind of record that the command applies to.
 */
export const BASIC_BATCH_WARE_BRAND = 101
export const BASIC_BATCH_WARE_TAG = 102
export const BASIC_BATCH_WARE_ORDERLIMIT = 103
export const BASIC_BATCH_WARE_NOTPOINT = 104
export const BASIC_BATCH_WARE_ISACTIVE = 105
export const BASIC_BATCH_CLIENT_AREA = 106
export const BASIC_BATCH_CLIENT_PERSON = 107
export const BASIC_BATCH_CUSTOMER_CLIENT_KIND = 108
export const BASIC_BATCH_CUSTOMER_SERVICE = 109
export const BASIC_BATCH_CUSTOMER_PAY_MODE = 110
/**
 * Goods and customers appear again here, after the customer commands, so a numeric range does not
 * tell which kind of record a command concerns.
 */
export const BASIC_BATCH_WARE_ASSIGN = 111
export const BASIC_BATCH_CUSTOMER_ASSIGN = 112

// How imported records are matched with existing ones
export const SYNC_BY_CODE = 0
/**
 * Code and name have the same numbers as in SEARCH_BY_, but the search values 2 and 3 have no
 * counterpart here.
 */
export const SYNC_BY_NAME = 1
