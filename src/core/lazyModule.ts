import { SilentStop } from './http'
import { lxapp } from './lxapp'
import { withTimeout } from './platform/timeout'

const mainScriptUrl = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/**
 * Whether the server has another version of the client than the one that runs. In a public network, the response can
 * be the sign-in page of that network instead of the client. That page has no `main-view`.
 */
async function hasNewVersion() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const latestPage = new DOMParser().parseFromString(await response.text(), 'text/html')
  const isClient = !!latestPage.getElementById('main-view')
  return isClient && mainScriptUrl(latestPage) !== mainScriptUrl(document)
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
 * Imports a file again after a failure. The error message contains its URL. The retry adds the time to the URL, because
 * browsers of 2020 never load a URL again whose import has failed.
 */
function retryImport<Module>(error: Error): Promise<Module> {
  const [url] = /http\S+\.js/.exec(error.message) ?? []
  if (!url) throw error
  return import(/* @vite-ignore */ `${url}?${Date.now()}`)
}

/** Throws the error for a module that could not be loaded. If a retry cannot help, offers to reload the client. */
async function throwLoadError(error: unknown): Promise<never> {
  // A syntax error means that the file arrived incomplete. The browser keeps that copy until the page is reloaded.
  if (error instanceof SyntaxError) stopAndOfferReload('页面加载失败')
  const isOutdated = await withTimeout(hasNewVersion().catch(() => false))
  if (isOutdated) stopAndOfferReload('程序已更新')
  throw new Error('页面加载失败，请检查网络后重试！')
}

/**
 * Returns a function that loads a module when it is first called. If loading fails, the next call tries again.
 * `load` must return the result of `import()` unchanged. A retry imports the file by its URL and does not call `load`,
 * so anything else that `load` does would be missing then.
 */
export function lazyModule<Module>(load: () => Promise<Module>) {
  let loading: Promise<Module> | undefined
  async function loadWithRetry() {
    try {
      return await load().catch(retryImport<Module>)
    } catch (error) {
      // The next call loads the module again.
      loading = undefined
      return throwLoadError(error)
    }
  }
  return () => (loading ??= loadWithRetry())
}
