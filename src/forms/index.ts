import type { PageParam, PageResult } from '@/core/pages'
import { isStillWantedAfter } from '@/core/appDriver'
import { loadAllPageModules, type PageForm } from '@/framework'
import { showError } from '@/framework/dialogs'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'

/** The sign-in page and the main page. Their code loads first. The code of all other pages loads a moment later. */
const startForms = new Map<unknown, new (param: PageParam) => PageForm>([
  ['login', LoginForm],
  ['main', MainForm],
])

type CreateForm = (param: PageParam) => PageForm | undefined

/** Creates the form of a page that is not in `startForms`. Undefined until the code of these pages has loaded. */
let createOtherForm: CreateForm | undefined
export function registerFormCreator(create: CreateForm) {
  createOtherForm = create
}

/**
 * Waits until the code of all pages has loaded. Returns false if loading fails or the user taps something else
 * meanwhile.
 */
async function isStillWantedAfterLoading() {
  try {
    return await isStillWantedAfter(loadAllPageModules())
  } catch (error) {
    showError((error as Error).message)
    return false
  }
}

/** Opens a page and resolves with the page's result when it has closed. Ignores unknown pages. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const StartForm = param.dyncMode ? undefined : startForms.get(param.page)
  // If the page's code is loaded, do not `await` anything: meanwhile, a second tap could open the page again.
  const isLoaded = !!StartForm || !!createOtherForm
  if (!isLoaded) {
    const isStillWanted = await isStillWantedAfterLoading()
    if (!isStillWanted) return
  }
  const form = StartForm ? new StartForm(param) : createOtherForm!(param)
  form?.init().catch(console.error)
  return form?.closed
}
