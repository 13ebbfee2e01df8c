/*
 * Declares server calls by method name and argument order. Calls that read are built with
 * `positionalMethod`, those that clear, upload, make or save with `command.positional`. The listed
 * names fix the order of a caller's arguments.
 */
import { command, positionalMethod } from './methodBuilders'

export const getWXThirdParam = positionalMethod('getWXThirdParam')
export const getWXThirdApp = positionalMethod('getWXThirdApp', 'app_type')
export const clearWXThirdApp = command.positional('clearWXThirdApp', 'app_type')
export const wxUploadCode = command.positional('wxUploadCode', 'app_type')
export const getWXThirdTemplate = positionalMethod('getWXThirdTemplate')
export const makeWXThirdTemplate = command.positional('makeWXThirdTemplate')
export const saveWXThirdTemplate = command.positional('saveWXThirdTemplate', 'templates')
export const getWXThirdCode = positionalMethod('getWXThirdCode', 'code', 'wx_app_id')
