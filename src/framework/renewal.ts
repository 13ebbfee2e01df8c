import { closeToast } from 'vant'
import { showAsk } from './dialogs'

const RENEWED = '程序已更新，重新打开后才能继续，未保存的内容不会保留。是否重新打开？'

const codeOf = (page: Document) =>
  page.querySelector<HTMLScriptElement>('script[type="module"]')?.src

/** Whether the server has another client by now. A network that wants a sign-in answers with a page, too. */
async function isReplaced() {
  const response = await fetch(location.pathname, { cache: 'no-store' })
  const page = new DOMParser().parseFromString(await response.text(), 'text/html')
  return !!page.getElementById('main-view') && codeOf(page) !== codeOf(document)
}

/** Code that was replaced on the server does not arrive however often it is tried: only a fresh start helps. */
export function offerRenewal() {
  let isOffered = false
  window.addEventListener('vite:preloadError', async () => {
    if (isOffered) return
    isOffered = true
    if (await isReplaced().catch(() => false)) {
      closeToast()
      if (await showAsk(RENEWED)) location.reload()
    }
    isOffered = false
  })
}
