import { lxapp } from './lxapp'
import { withTimeout } from './platform/timeout'

const mainScriptOf = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/** Whether the server has another client by now. A network that wants a sign-in answers with a page, too. */
async function hasNewVersion() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const page = new DOMParser().parseFromString(await response.text(), 'text/html')
  return !!page.getElementById('main-view') && mainScriptOf(page) !== mainScriptOf(document)
}

/** For a reason why no other try may help. Fails without words: the question has them. */
export function offerReload(reason: string): never {
  const question = `${reason}，重新打开后才能继续，未保存的内容不会保留。是否重新打开？`
  void lxapp.showAsk(question).then((isAccepted) => isAccepted && location.reload())
  throw new Error('')
}

/** Browsers of 2020 never ask again for code that once did not arrive, but for the same at another address. */
function retryImport<Module>(error: Error): Promise<Module> {
  const [url] = /http\S+\.js/.exec(error.message) ?? []
  if (!url) throw error
  return import(/* @vite-ignore */ `${url}?${Date.now()}`)
}

/**
 * Code that comes when it is first needed. After a failure the next call asks for it again. `load` answers the module
 * as it is: so does the second try, which goes past it.
 */
export function lazyModule<Module>(load: () => Promise<Module>) {
  let loading: Promise<Module> | undefined
  const loadWithRetry = () =>
    load()
      .catch(retryImport<Module>)
      .catch(async (error: Error) => {
        loading = undefined
        // What has come in part stays so in the browser.
        if (error instanceof SyntaxError) offerReload('页面加载失败')
        if (await withTimeout(hasNewVersion().catch(() => false))) offerReload('程序已更新')
        throw new Error('页面加载失败，请检查网络后重试！')
      })
  return () => (loading ??= loadWithRetry())
}
