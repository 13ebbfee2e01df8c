// Ids of the apps that this service offers. "_B_" stands for apps for staff, "_C_" for apps for customers.
export const APP_TVK_B_W = 20
export const APP_ZRN_B_W = 21
export const APP_KVS_B_W = 22
export const APP_KVS_ZRN_B_W = 23
export const APP_TEN_B_W = 100
export const APP_ZRN_C_M = 101
export const APP_CARD_C_M = 102
export const CUSTOMER_APPS = [APP_ZRN_C_M, APP_CARD_C_M]

export const LOGIN_MODE_COMMON = 0
export const LOGIN_MODE_THIRD = 1

// Pages that a shared link can open in the apps for customers: in the ordering app (ZRN) or the member card app (CARD)
export const URL_TYPE_ZRN_REGIST = 1001
export const URL_TYPE_ZRN_HOME = 1002
export const URL_TYPE_CARD_REGIST = 2001
export const URL_TYPE_CARD_HOME = 2002

// Default address of the print tool, a program in the shop's network that prints what this web app sends
export const DEFAULT_PRINT_PORT = 8200
export const DEFAULT_PRINT_ADDRESS = 'localhost'

// Tasks that a client can send to the print tool
export const TASK_UNKNOW = 0
export const TASK_PRINT_DIRECT = 1
export const TASK_PRINT_PREVIEW = 2
export const TASK_PRINT_DESIGN = 3
export const TASK_PRINT_DEFAULT = 4
export const TASK_PRINT_GET_REPORTS = 5
export const TASK_PRINT_SET_CURRENT = 6
export const TASK_PRINT_ADD = 7
export const TASK_PRINT_DEL = 8
export const TASK_READ_CARD = 9
export const TASK_WRITE_CARD = 10
export const TASK_SCALE_INIT = 11
export const TASK_SCALE_GET = 12
export const TASK_GET_POS_PRINTER_LIST = 13
export const TASK_GET_POS_PRINTER_SELECT = 14
export const TASK_GET_POS_PRINT_COUNT = 15
export const TASK_SET_POS_PRINTER_SELECT = 16
export const TASK_SET_POS_PRINT_COUNT = 17
export const TASK_POS_PRINT_TEST = 18

export const MODAL_BIG_WIDTH = 1210
export const MODAL_BIG_HEIGHT = 440
export const MODAL_COMMON_WIDTH = 800
export const MODAL_COMMON_HEIGHT = 500
export const MODAL_SMALL_WIDTH = 400
export const MODAL_SMALL_HEIGHT = 300

// WeChat applications of a company, and the states of a mini program that was uploaded to WeChat
export const WX_THIRD_APP_ALL_WEIXIN = 0
export const WX_THIRD_APP_ZRN_MINI = 1
export const WX_THIRD_APP_KVS_MINI = 2
export const WX_THIRD_MINI_STATE_UN_UP = 0
export const WX_THIRD_MINI_STATE_CHECKING = 1
export const WX_THIRD_MINI_STATE_CHECK_SUCCESS = 2
export const WX_THIRD_MINI_STATE_CHECK_ERROR = 3
export const WX_THIRD_MINI_STATE_RELEASE = 4
