// What a customer can own: a member card, a stored-value card (SAVE), a cash coupon or a discount coupon
export const CONSUMER_TYPE_CARD = 1
export const CONSUMER_TYPE_SAVE = 2
export const CONSUMER_TYPE_CASH_COUPON = 3
export const CONSUMER_TYPE_PREFER_COUPON = 4

// What a type of member card grants. GROOM means points for recruiting members, and TWO points for their recruits.
export const CARD_TYPE_RIGHT_DISCOUNT = 1
export const CARD_TYPE_RIGHT_PRICE = 2
export const CARD_TYPE_RIGHT_POINT = 4
export const CARD_TYPE_RIGHT_CONSUME_POINT = 5
export const CARD_TYPE_RIGHT_GROOM_POINT = 7
export const CARD_TYPE_RIGHT_CONSUME_GROOM_POINT = 8
export const CARD_TYPE_RIGHT_GROOM_TWO_POINT = 9
export const CARD_TYPE_RIGHT_CONSUME_GROOM_TWO_POINT = 10

// Which price a member card grants instead of the normal price (see CARD_TYPE_RIGHT_PRICE)
export const CARD_TYPE_RIGHT_PRICE_ORDER = 1
export const CARD_TYPE_RIGHT_PRICE_RETAIL = 2
export const CARD_TYPE_RIGHT_PRICE_SALE1 = 3
export const CARD_TYPE_RIGHT_PRICE_SALE2 = 4
export const CARD_TYPE_RIGHT_PRICE_SALE3 = 5
export const CARD_TYPE_RIGHT_PRICE_SALE4 = 6
export const CARD_TYPE_RIGHT_PRICE_SALE5 = 7

export const CARD_STATE_ACTIVE = 0
export const CARD_STATE_STOP = 1
export const CARD_STATE_LOSE = 2
export const CARD_STATE_EXPIRE = 3
export const CARD_STATE_DELETE = 4

// Actions in the log of a member card
export const CARD_ACTION_ADD = 1
export const CARD_ACTION_RECHARGE = 2
export const CARD_ACTION_ADD_SERVICE = 3
export const CARD_ACTION_DEC_SERVICE = 4
export const CARD_ACTION_DELAY = 5
export const CARD_ACTION_SERVICE_DELAY = 6
export const CARD_ACTION_PASSWORD = 7
export const CARD_ACTION_UPGRADE = 8
export const CARD_ACTION_STOP = 9
export const CARD_ACTION_UNSTOP = 10
export const CARD_ACTION_LOSE = 11
export const CARD_ACTION_UNLOSE = 12
export const CARD_ACTION_DELETE = 13
export const CARD_ACTION_ACTIVE = 14
export const CARD_ACTION_CHANGE_NAME = 15
export const CARD_ACTION_CONSUME = 16
export const CARD_ACTION_POINT_SAVE = 17
export const CARD_ACTION_POINT_CHANGE = 18
export const CARD_ACTION_SERVICE = 19
export const CARD_ACTION_POINT_INIT = 20
export const CARD_ACTION_GROOM_POINT = 21
export const CARD_ACTION_GROOM_TWO_POINT = 22
export const CARD_ACTION_CONSUME_GROOM_POINT = 23
export const CARD_ACTION_CONSUME_GROOM_TWO_POINT = 24

export const CARD_TYPE_SELF_SAVE_RANGE = 0
export const CARD_TYPE_SELF_SAVE_VALUE = 1

export const CARD_TYPE_SELF_GIVE_PER = 0
export const CARD_TYPE_SELF_GIVE_VALUE = 1

// Actions in the logs of stored-value cards and coupons
export const SAVE_ACTION_ADD = 1
export const SAVE_ACTION_RECHARGE = 2
export const SAVE_ACTION_PASSWORD = 3
export const SAVE_ACTION_CONSUME = 4
export const CASH_COUPON_ACTION_ADD = 1
export const CASH_COUPON_ACTION_RECHARGE = 2
export const CASH_COUPON_ACTION_PASSWORD = 3
export const CASH_COUPON_ACTION_CONSUME = 4
export const PREFER_COUPON_ACTION_TYPE_ADD = 1
export const PREFER_COUPON_ACTION_ADD = 2
export const PREFER_COUPON_ACTION_RECHARGE = 3
export const PREFER_COUPON_ACTION_CONSUME = 4

export const PREFER_COUPON_TYPE_STATE_ACTIVE = 0
export const PREFER_COUPON_TYPE_STATE_STOP = 1
export const PREFER_COUPON_TYPE_STATE_EXPIRE = 2
export const PREFER_COUPON_TYPE_STATE_GONE = 3

// Sales promotions: which goods they cover (RANGE_MODE) and what the customer gets (MODE)
export const PROMOTE_RANGE_MODE_ALL = 0
export const PROMOTE_RANGE_MODE_ASSIGN = 1
export const PROMOTE_RANGE_MODE_BRAND = 2
export const PROMOTE_RANGE_MODE_TAG = 3
export const PROMOTE_RANGE_MODE_WARE = 4
export const PROMOTE_MODE_DIR_DISCOUNT = 0
export const PROMOTE_MODE_SUMTO_DISCOUNT = 1
export const PROMOTE_MODE_QUANTITY_DISCOUNT = 2
export const PROMOTE_MODE_DIR_PRICE = 3
export const PROMOTE_MODE_QUANTITY_PRICE = 4
export const PROMOTE_MODE_SUMTO_SUMTO = 5
export const PROMOTE_MODE_QUANTITY_QUANTITY = 6
export const PROMOTE_MODE_SUMTO_QUANTITY = 7
