import { command, positional } from './catalogue'

export const getWXThirdParam = positional('getWXThirdParam')
export const getWXThirdApp = positional('getWXThirdApp', 'app_type')
export const clearWXThirdApp = command.positional('clearWXThirdApp', 'app_type')
export const wxUploadCode = command.positional('wxUploadCode', 'app_type')
export const getWXThirdTemplate = positional('getWXThirdTemplate')
export const makeWXThirdTemplate = command.positional('makeWXThirdTemplate')
export const saveWXThirdTemplate = command.positional('saveWXThirdTemplate', 'templates')
export const getWXThirdCode = positional('getWXThirdCode', 'code', 'wx_app_id')
