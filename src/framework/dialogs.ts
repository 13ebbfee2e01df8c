import { createApp } from 'vue'
import { closeToast, showConfirmDialog, showDialog, showToast } from 'vant'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/button/index.css'
import 'vant/es/dialog/index.css'
import 'vant/es/toast/index.css'
import failIcon from './fail.svg?inline'

/** One toast is on screen at a time; this tells whether it is a loading one. */
let loading = false

export function showLoading(message = '') {
  loading = true
  showToast({ type: 'loading', message: message || '通讯中...', duration: 0 })
}

/** Takes a loading toast away, never a tip that has come since. */
export function hideLoading() {
  if (loading) closeToast()
  loading = false
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  loading = false
  showToast({ message, duration: seconds * 1000 })
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (!message) return
  loading = false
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
