import { record } from './catalogue'

export const getWebPage = record('getWebPage')
export const getParams = record('getParams')
export const setSystem = record('setSystem')

const askSystem = record('getSystem')
/** A setting of the company. */
export const getSystem = (name: string) => askSystem({ name, tenant_operator_id: 0 })
