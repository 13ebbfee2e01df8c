import { record } from './catalogue'

export const getPageData = record('getPageData')
