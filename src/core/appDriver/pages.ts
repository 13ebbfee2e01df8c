import { lxapp } from '../lxapp'
import type { PageName, PageParam, PageResult, ParamOf, ResultOf } from '../pages'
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

type Given<Param> = Param & { checkLogin?: boolean }
type Ask<Name extends PageName> =
  object extends ParamOf<Name>
    ? [page: Name, param?: Given<ParamOf<Name>>]
    : [page: Name, param: Given<ParamOf<Name>>]

/** Opens a page of the page table and answers what came of it; nothing when it was left. */
export async function ask<Name extends PageName>(
  ...[page, param]: Ask<Name>
): Promise<ResultOf<Name> | undefined> {
  const result = await showPage({ ...param, page, dyncMode: true })
  return result?.success ? (result as ResultOf<Name>) : undefined
}

export const getView = (name: keyof typeof lxapp.view = 'main') => lxapp.view[name]

export const backView = (name?: keyof typeof lxapp.view) => getView(name).back()
