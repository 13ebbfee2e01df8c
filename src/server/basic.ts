import { record } from './catalogue'

export const searchBasic = record('searchBasic')
export const getBasicList = record('getBasicList')
export const saveBasic = record('saveBasic')
export const deleteBasic = record('deleteBasic')
