import type { PageParam, PageResult } from '@/core/pages'
import { isStillWantedAfter } from '@/core/appDriver'
import { loadAllPageModules, type PageForm } from '@/framework'
import { showError } from '@/framework/dialogs'
import { AppForm as LoginForm } from './login/appForm'
import { AppForm as MainForm } from './main/appForm'

type CreateForm = (param: PageParam) => PageForm | undefined

/** The sign-in page and the main page. Their code loads first. The code of all other pages loads a moment later. */
const startForms = new Map<unknown, CreateForm>([
  ['login', (param) => new LoginForm(param)],
  ['main', (param) => new MainForm(param)],
])

/** Creates the form of a page that is not in `startForms`. Undefined until the code of these pages has loaded. */
let createOtherForm: CreateForm | undefined
export function registerFormCreator(create: CreateForm) {
  createOtherForm = create
}

/**
 * Loads the code of all pages and returns `createOtherForm`. Returns undefined if loading fails or the user taps
 * something else meanwhile.
 */
async function loadFormCreator() {
  try {
    const isStillWanted = await isStillWantedAfter(loadAllPageModules())
    return isStillWanted ? createOtherForm : undefined
  } catch (error) {
    showError((error as Error).message)
  }
}

/** Opens a page and resolves with the page's result when it has closed. Ignores unknown pages. */
export async function openPage(param: PageParam): Promise<PageResult> {
  const { page, dyncMode: consistsOfComponents } = param
  const createStartForm = consistsOfComponents ? undefined : startForms.get(page)
  // No `await` if the page's code is already loaded: `openLogin` could otherwise open the sign-in page twice.
  const createForm = createStartForm ?? createOtherForm ?? (await loadFormCreator())
  const form = createForm?.(param)
  form?.init().catch(console.error)
  return form?.closed
}
