import { SilentStop } from './http'
import { lxapp } from './lxapp'
import { withTimeout } from './platform/timeout'

const mainScriptUrl = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/**
 * Whether the server has another version of the client than the running one. In a public network, the response can be
 * the sign-in page of that network, which has no `main-view`.
 */
async function hasNewVersion() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const latestPage = new DOMParser().parseFromString(await response.text(), 'text/html')
  const isClientPage = !!latestPage.getElementById('main-view')
  return isClientPage && mainScriptUrl(latestPage) !== mainScriptUrl(document)
}

/**
 * Asks the user whether to reload the client, for errors that a retry cannot fix. Always throws a `SilentStop`, so that
 * the caller stops without showing an error message on top of the question.
 */
export function stopAndOfferReload(reason: string): never {
  const question = `${reason}，重新打开后才能继续，未保存的内容不会保留。是否重新打开？`
  void lxapp.showAsk(question).then((isAccepted) => {
    if (isAccepted) location.reload()
  })
  throw new SilentStop()
}

/**
 * Imports a script again after a failed import. This needs the URL in the error message, which Safari leaves out.
 * Chrome does not request a failed URL again until the page is reloaded, so the current time is added to the URL.
 */
function importAgain<Module>(error: Error): Promise<Module> {
  const [failedUrl] = /http\S+\.js/.exec(error.message) ?? []
  if (!failedUrl) throw error
  const newUrl = `${failedUrl}?${Date.now()}`
  return import(/* @vite-ignore */ newUrl)
}

/** Always throws. Offers to reload the client if a retry cannot help. Otherwise, the error asks for a retry. */
async function reportFailedImport(error: unknown): Promise<never> {
  // A syntax error means that the file arrived incomplete. The browser keeps that copy until the page is reloaded.
  if (error instanceof SyntaxError) stopAndOfferReload('页面加载失败')
  const isOutdated = await withTimeout(hasNewVersion().catch(() => false))
  if (isOutdated) stopAndOfferReload('程序已更新')
  throw new Error('页面加载失败，请检查网络后重试！')
}

/**
 * Returns a function that loads a module when it is first called. Later calls return the same module.
 *
 * If `load` fails, the file is imported once more by its URL, without calling `load`. So `load` must return the result
 * of `import()` and do nothing else. If the second attempt fails too, the next call starts again.
 */
export function lazyModule<Module>(load: () => Promise<Module>) {
  let loading: Promise<Module> | undefined
  async function loadWithRetry() {
    try {
      return await load().catch(importAgain<Module>)
    } catch (error) {
      loading = undefined
      return reportFailedImport(error)
    }
  }
  return () => (loading ??= loadWithRetry())
}
