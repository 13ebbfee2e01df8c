import { lxapp } from './lxapp'
import { atMost } from './platform/atMost'

const codeOf = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/** Whether the server has another client by now. A network that wants a sign-in answers with a page, too. */
async function isReplaced() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const page = new DOMParser().parseFromString(await response.text(), 'text/html')
  return !!page.getElementById('main-view') && codeOf(page) !== codeOf(document)
}

/** For a reason why no other try may help. Fails without words: the question has them. */
export function offerFreshStart(reason: string): never {
  const question = `${reason}，重新打开后才能继续，未保存的内容不会保留。是否重新打开？`
  void lxapp.showAsk(question).then((agrees) => agrees && location.reload())
  throw new Error('')
}

/** Browsers of 2020 never ask again for code that once did not arrive, but for the same at another address. */
function askAnew<Code>(error: Error): Promise<Code> {
  const [address] = /http\S+\.js/.exec(error.message) ?? []
  if (!address) throw error
  return import(/* @vite-ignore */ `${address}?${Date.now()}`)
}

/**
 * Code that comes when it is first needed. After a failure the next call asks for it again. `load` answers the module
 * as it is: so does the second try, which goes past it.
 */
export function late<Code>(load: () => Promise<Code>) {
  let code: Promise<Code> | undefined
  const bring = () =>
    load()
      .catch(askAnew<Code>)
      .catch(async (error: Error) => {
        code = undefined
        // What has come in part stays so in the browser.
        if (error instanceof SyntaxError) offerFreshStart('页面加载失败')
        if (await atMost(isReplaced().catch(() => false))) offerFreshStart('程序已更新')
        throw new Error('页面加载失败，请检查网络后重试！')
      })
  return () => (code ??= bring())
}
