import { createApp } from 'vue'
import { closeToast, showConfirmDialog, showDialog, showToast } from 'vant'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/button/index.css'
import 'vant/es/dialog/index.css'
import 'vant/es/toast/index.css'
import failIcon from './fail.svg?inline'

/** One toast is on screen at a time; this is whose it is while it is a loading one. */
let loader: unknown

export function showLoading(message = '', owner: unknown = 'app') {
  loader = owner
  showToast({ type: 'loading', message: message || '通讯中...', duration: 0 })
}

/** Takes the owner's loading toast away, never a tip or a toast of others that has come since. */
export function hideLoading(owner: unknown = 'app') {
  if (loader !== owner) return
  loader = undefined
  closeToast()
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  loader = undefined
  showToast({ message, duration: seconds * 1000 })
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (!message) return
  loader = undefined
  showToast({ type: 'fail', icon: failIcon, message, duration: 3000 })
}

export const showAsk = (message: string, title = '提示'): Promise<boolean> =>
  showConfirmDialog({
    title,
    message,
    confirmButtonText: '确认',
    cancelButtonText: '取消',
  }).then(
    () => true,
    () => false,
  )

export const showAlert = async (message: string) => {
  await showDialog({ message, confirmButtonText: '确认' })
}

/** Asks for a text; fails without a message when the operator cancels. */
export async function showInput(text: string): Promise<string> {
  const { default: InputDialog } = await import('./InputDialog.vue')
  const place = document.body.appendChild(document.createElement('div'))
  return new Promise((resolve, reject) => {
    const app = createApp(InputDialog, {
      text,
      onAnswer(typed?: string) {
        app.unmount()
        place.remove()
        if (typed === undefined) reject(new Error(''))
        else resolve(typed)
      },
    })
    app.mount(place)
  })
}
