import { command, positional, record } from './catalogue'

const askSystem = positional('getSystem', 'name', 'tenant_operator_id')
/** A setting of the company, or of one operator. */
export const getSystem = (name: string, tenant_operator_id = 0) =>
  askSystem(name, tenant_operator_id)
export const getPosPrintTemplate = (name: string) => getSystem(name)
export const getSystems = positional('getSystems')
export const getSystemsByName = positional('getSystemsByName', 'names')
export const setSystem = command.positional('setSystem', 'name', 'value')
export const setSystems = command.record('setSystems')
export const getAppSystems = positional('getAppSystems', 'app')
export const getParams = record('getParams')
export const getWebPage = positional('getWebPage', 'page_id')
export const saveGridConfig = command.positional('saveGridConfig', 'formid', 'gridid', 'data')

export const initOver = command.positional('initOver', 'state')
export const systemRebuild = command.positional(
  'systemRebuild',
  'password',
  'init',
  'draft',
  'ware',
  'client',
  'card',
)
