import { closeToast } from 'vant'
import { showAsk } from './dialogs'

const REOPEN = '，重新打开后才能继续，未保存的内容不会保留。是否重新打开？'

const codeOf = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/** Whether the server has another client by now. A network that wants a sign-in answers with a page, too. */
async function isReplaced() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const page = new DOMParser().parseFromString(await response.text(), 'text/html')
  return !!page.getElementById('main-view') && codeOf(page) !== codeOf(document)
}

/** Whether the server has the code, and the browser does not ask again: older ones never do after a failure. */
async function isGivenUp({ message }: Error) {
  const [address] = /http\S+/.exec(message)!
  const { headers } = await fetch(address)
  const isCode = /javascript/.test(headers.get('content-type')!)
  return isCode && !(await import(/* @vite-ignore */ address).catch(() => {}))
}

/** Why code does not arrive however often it is tried; nothing where the next try may help. */
async function reasonOf(error: Error) {
  if (await isReplaced()) return '程序已更新'
  if (await isGivenUp(error)) return '页面加载失败'
}

/** Where no other try helps, a fresh start does. */
export function offerRenewal() {
  let isOffered = false
  window.addEventListener('vite:preloadError', async ({ payload }) => {
    if (isOffered) return
    isOffered = true
    const reason = await reasonOf(payload).catch(() => {})
    if (reason) {
      closeToast()
      if (await showAsk(reason + REOPEN)) location.reload()
    }
    isOffered = false
  })
}
