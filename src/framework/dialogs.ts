import { createApp, h, ref, type Component as ViewComponent } from 'vue'
import {
  closeDialog,
  closeToast,
  showConfirmDialog,
  showDialog,
  showToast,
  type ToastOptions,
} from 'vant'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/button/index.css'
import 'vant/es/dialog/index.css'
import 'vant/es/toast/index.css'
import { SilentStop } from '@/core/http'
import failIcon from './fail.svg?inline'
import { componentByTag } from './registry'

/** Text of the loading toast for most requests. */
export const PLEASE_WAIT = '通讯中，请稍后...'
/** Shorter text, e.g. for payments. Also the default for a loading toast without a text. */
export const COMMUNICATING = '通讯中...'

/** Who has shown the current loading toast, e.g. the id of a form. Only one toast is visible at a time. */
let loadingOwner: unknown
/** Until this time, a loading toast must not replace the current message. */
let messageReadAt = 0
/** Whether the current message is an error. */
let isFailure = false
let toastTimer: ReturnType<typeof setTimeout> | undefined

export function showLoading(message = '', owner: unknown = 'app') {
  loadingOwner = owner
  clearTimeout(toastTimer)
  const show = () => showToast({ type: 'loading', message: message || COMMUNICATING, duration: 0 })
  const readingTime = messageReadAt - Date.now()
  if (readingTime > 0) toastTimer = setTimeout(show, readingTime)
  else show()
}

/** Hides the loading toast of `owner`. Does nothing if a message or another owner's toast has replaced it. */
export function hideLoading(owner: unknown = 'app') {
  if (loadingOwner !== owner) return
  loadingOwner = undefined
  clearTimeout(toastTimer)
  const readingTime = messageReadAt - Date.now()
  if (readingTime <= 0) closeToast()
  // The screen still shows the error of an earlier attempt, while the new attempt has ended and may have succeeded. So
  // the error is hidden once the user could read it.
  else if (isFailure) toastTimer = setTimeout(closeToast, readingTime)
}

/** Seconds for which a message is protected from loading toasts, so that it can be read. */
const READING_SECONDS = 1.5
/**
 * Alternates between 0 and 1. Vant restarts the timer of a toast only if its options change, so every other message is
 * shown a millisecond longer.
 */
let extraMillisecond = 0

function showMessage(message: ToastOptions, seconds: number) {
  loadingOwner = undefined
  clearTimeout(toastTimer)
  messageReadAt = Date.now() + Math.min(seconds, READING_SECONDS) * 1000
  isFailure = message.type === 'fail'
  extraMillisecond = extraMillisecond ? 0 : 1
  showToast({ ...message, duration: seconds * 1000 + extraMillisecond })
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  showMessage({ message }, seconds)
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (message) showMessage({ type: 'fail', icon: failIcon, message }, 3)
}

let cancelQuestion = () => {}
/** Pending while a question is on the screen. */
let openQuestion: Promise<unknown> | undefined

/** Closes the question on the screen, as if the user had declined. */
export const dropQuestion = () => cancelQuestion()

/** Opens a dialog and returns a function that closes it. The dialog passes the user's answer to `onAnswer`. */
type OpenDialog<Answer> = (onAnswer: (answer?: Answer) => void) => () => void

/**
 * Shows a question, one at a time. The promise always resolves: with undefined if a newer question replaces this one or
 * the page is left.
 */
function askQuestion<Answer>(open: OpenDialog<Answer>) {
  cancelQuestion()
  const answered = new Promise<Answer | undefined>((resolve) => {
    const onAnswer = (answer?: Answer) => {
      cancelQuestion = () => {}
      openQuestion = undefined
      close()
      resolve(answer)
    }
    const close = open(onAnswer)
    cancelQuestion = onAnswer
  })
  openQuestion = answered
  return answered
}

const dialogOptions = {
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  // Vant would close the dialog whenever the browser history changes, also when a page closes by itself.
  closeOnPopstate: false,
}

export async function showAsk(message: string, title = '提示'): Promise<boolean> {
  const isConfirmed = await askQuestion<boolean>((onAnswer) => {
    showConfirmDialog({ ...dialogOptions, title, message }).then(
      () => onAnswer(true),
      () => onAnswer(false),
    )
    return closeDialog
  })
  return isConfirmed ?? false
}

/**
 * Shows a message that the user has to confirm. It may concern a page that was left, so it does not replace an open
 * question but waits for it.
 */
export async function showAlert(message: string) {
  while (openQuestion) await openQuestion
  await askQuestion<void>((onAnswer) => {
    void showDialog({ ...dialogOptions, message }).then(() => onAnswer())
    return closeDialog
  })
}

/**
 * Asks a question with a dialog component. The component is visible while its prop `show` is true. It emits `answer`,
 * without a value if the user cancels, and `closed` after its closing animation.
 */
export const askIn = <Answer>(dialog: ViewComponent, props: object) =>
  askQuestion<Answer>((onAnswer) => {
    const show = ref(true)
    const container = document.body.appendChild(document.createElement('div'))
    const onClosed = () => {
      app.unmount()
      container.remove()
    }
    const app = createApp(() => h(dialog, { ...props, show: show.value, onAnswer, onClosed }))
    app.mount(container)
    return () => (show.value = false)
  })

/** Asks for a text. Throws a `SilentStop` if the user cancels. */
export async function showInput(text: string): Promise<string> {
  const typed = await askIn<string>(componentByTag('input-dialog')!, { text })
  if (typed === undefined) throw new SilentStop()
  return typed
}
