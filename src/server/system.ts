import { command, positionalMethod, recordMethod } from './methodBuilders'

const requestSystem = positionalMethod('getSystem', 'name', 'tenant_operator_id')
/** Loads a setting of one user, or of the whole company if the user id is 0. */
export const getSystem = (name: string, tenant_operator_id = 0) =>
  requestSystem(name, tenant_operator_id)
/** Loads a template for receipts. The company's templates are stored as settings. */
export const getPosPrintTemplate = (templateName: string) => getSystem(templateName)
export const getSystems = positionalMethod('getSystems')
export const getSystemsByName = positionalMethod('getSystemsByName', 'names')
export const setSystem = command.positional('setSystem', 'name', 'value')
export const setSystems = command.record('setSystems')
export const getAppSystems = positionalMethod('getAppSystems', 'app')
export const getParams = recordMethod('getParams')
export const getWebPage = positionalMethod('getWebPage', 'page_id')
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
