import { lxapp } from '../lxapp'
import type { PageParam, PageResult } from '../pages'
import { checkLogin, tapCounts } from './signIn'

/**
 * Opens a page. The promise settles when the page has gone: with what it closed with, or with nothing
 * when it was left by the back key or never opened.
 */
export function showPage(param: PageParam): Promise<PageResult> {
  return param.checkLogin ? showSignedIn(param) : lxapp.openPage(param)
}

async function showSignedIn(param: PageParam) {
  return (await tapCounts()) && (await checkLogin()) ? lxapp.openPage(param) : undefined
}

export const getView = (name: keyof typeof lxapp.view = 'main') => lxapp.view[name]

export const backView = (name?: keyof typeof lxapp.view) => getView(name).back()
