// Where the client runs: in a browser, in the phone app, in WeChat's browser, or in a WeChat mini program
export const DEVICE_PC = 0
export const DEVICE_APP = 1
export const DEVICE_WX = 2
export const DEVICE_WX_LITE = 3

export const SYSTEM_ANDROID = 0
export const SYSTEM_IOS = 1
export const SYSTEM_WIN = 2

export const DATA_TYPE_STRING = 0
export const DATA_TYPE_INT = 1
export const DATA_TYPE_FLOAT = 2
export const DATA_TYPE_QUANTITY = 3
export const DATA_TYPE_PRICE = 4
export const DATA_TYPE_SUMTO = 5
export const DATA_TYPE_DISCOUNT = 6

export const SHOW_MODE_PAGE = 0
export const SHOW_MODE_POPUP = 1
export const SHOW_MODE_PICKER = 2

// Numbers of decimals for formatting and rounding
export const DECIMAL_FLOAT = 2
export const DECIMAL_QUANTITY = 2
export const DECIMAL_PRICE = 2
export const DECIMAL_SUMTO = 2
export const DECIMAL_DISCOUNT = 2
export const DECIMAL_TAX = 2

export const EVENT_REFRESH_HOME_REPORT = 10001
export const EVENT_LOGIN = 0
export const EVENT_LOGOUT = 1
export const EVENT_CHECK_USER = 2
export const EVENT_CHECK_USER_AFTER = 3
export const EVENT_BILL_CHANGE = 4
export const EVENT_BALANCE_CHANGE = 5
export const EVENT_REFRESH_MAIN = 6
export const EVENT_NEW_DAY = 7

export const ACTION_QUERY = 0
export const ACTION_EXPORT = 1
export const ACTION_SHORT = 2
export const ACTION_XML = 3

// States of a long job on the server: unknown (NONE), running (SEND), or done (RECEIVE)
export const ASYNC_ACTION_STATE_NONE = 0
export const ASYNC_ACTION_STATE_SEND = 1
export const ASYNC_ACTION_STATE_RECEIVE = 2

export const CACHE_STATE_EMPTY = 0
export const CACHE_STATE_LOADING = 1
export const CACHE_STATE_LOADED = 2

export const PRINT_MODE_BLUE = 0
export const PRINT_MODE_NET = 1

export const LOGIN_TYPE_MOBILE = 0
export const LOGIN_TYPE_PASSWORD = 1
export const LOGIN_TYPE_QQ = 2
export const LOGIN_TYPE_WX = 3

export const PAY_TYPE_WEIXIN = 0
export const PAY_TYPE_ALIPAY = 1

// Format of the payment order that the server has prepared: a text (SERVER) or an object (CLIENT)
export const PAY_SCHEME_SERVER = 0
export const PAY_SCHEME_CLIENT = 1

export const PAY_MODE_WX_LITE = 0
export const PAY_MODE_WX = 1
export const PAY_MODE_APP = 2
export const PAY_MODE_H5 = 3

export const SHARE_WX_SESSION = 0
export const SHARE_WX_TIMELINE = 1
export const SHARE_WX_QQ = 2

export const URL_TYPE_INDEX = 0
export const URL_TYPE_LOGIN = 1
export const URL_TYPE_REGIST = 2
export const URL_TYPE_FORGET = 3

export const COMBINE_ACTION_EDIT = 0
export const COMBINE_ACTION_DEL = 1

export const CONTROL_TYPE_AD = 0
export const CONTROL_TYPE_BUTTON_ROW = 1
export const CONTROL_TYPE_IMAGE = 3
export const CONTROL_TYPE_TABLE = 4
export const CONTROL_TYPE_LIST = 5
export const CONTROL_CLASS_TABLE = 6
export const CONTROL_TYPE_AI = 7
export const CONTROL_TYPE_TAG = 8
export const CONTROL_TYPE_HTML = 10
export const CONTROL_TYPE_LINE = 12
export const CONTROL_TYPE_LISTALL = 13

// Blocks from which companies build their own pages, and options of these blocks. `design.ts` has more.
export const PAGE_CONTROL_IMAGE = 'image'
export const PAGE_CONTROL_AD = 'ad'
export const PAGE_CONTROL_TEXT_IMAGE = 'text_image'
export const PAGE_CONTROL_HEADER = 'header'
export const PAGE_CONTROL_NOTICE_BAR = 'notice_bar'
export const PAGE_CONTROL_LINKTYPE_PAGE = 'page'
export const PAGE_CONTROL_HEADER_BUTTON_CLOSE = 'close'
export const PAGE_CONTROL_HEADER_BUTTON_CART = 'cart'
export const PAGE_CONTROL_HEADER_BUTTON_SERACH = 'search'
export const PAGE_CONTROL_HEADER_BUTTON_STORE = 'store'
export const PAGE_CONTROL_HEADER_BUTTON_CLEAR_CART = 'clear_cart'
export const PAGE_CONTROL_HEADER_TITLE_NAME = 'name'
export const PAGE_CONTROL_HEADER_TITLE_SEARCH = 'search'
export const PAGE_CONTROL_HEADER_TITLE_SEARCH_IMAGE = 'search_image'
export const PAGE_CONTROL_TEXT_IMAGE_FIX = 'fix'
export const PAGE_CONTROL_TEXT_IMAGE_MOVE = 'mov'
export const PAGE_CONTROL_TEXT_IMAGE_IT = 'it'
export const PAGE_CONTROL_TEXT_IMAGE_I = 'i'
export const PAGE_CONTROL_TEXT_IMAGE_T = 't'
