import { lxapp } from '../lxapp'
import type { PageName, PageParam, PageResult, ParamOf, ResultOf } from '../pages'
import { checkLogin, isStillWantedAfter, waitForUserCheck } from './signIn'

/**
 * Opens a page. Resolves when the page is closed: with its result, or with undefined if there is none or the page did
 * not open.
 */
export function showPage(param: PageParam): Promise<PageResult> {
  return param.checkLogin ? showPageAfterSignIn(param) : lxapp.openPage(param)
}

async function showPageAfterSignIn(param: PageParam) {
  const isStillWanted = await isStillWantedAfter(waitForUserCheck())
  if (!isStillWanted) return
  const isSignedIn = await checkLogin()
  if (isSignedIn) return lxapp.openPage(param)
}

type WithSignIn<Param> = Param & { checkLogin?: boolean }
/** The arguments of `openPage`. The second one can be left out if the page has no required parameters. */
type PageArguments<Name extends PageName> =
  object extends ParamOf<Name>
    ? [page: Name, param?: WithSignIn<ParamOf<Name>>]
    : [page: Name, param: WithSignIn<ParamOf<Name>>]

/**
 * Opens one of the pages in `Pages`, which also lists their parameters. Returns the result of the page, or undefined if
 * the page reports no success.
 */
export async function openPage<Name extends PageName>(
  ...pageArguments: PageArguments<Name>
): Promise<ResultOf<Name> | undefined> {
  const [page, param] = pageArguments
  const result = await showPage({ ...param, page, dyncMode: true })
  return result?.success ? (result as ResultOf<Name>) : undefined
}

export const getView = (name: keyof typeof lxapp.view = 'main') => lxapp.view[name]

export const backView = (name?: keyof typeof lxapp.view) => getView(name).back()
