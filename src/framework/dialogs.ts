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
/** A shorter text, e.g. for payments. Also shown if `showLoading` is called without a text. */
export const COMMUNICATING = '通讯中...'

/** The form (its id) or module that has shown the current loading toast. Only one toast is visible at a time. */
let loadingOwner: unknown
/** Until this time, a loading toast must not replace the current message. */
let messageReadAt = 0
/** Whether the current message is an error. */
let isFailure = false
let toastTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Shows a loading toast until `hideLoading` is called with the same `owner`. If a message is on the screen, the toast
 * appears only after the user could read that message.
 */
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
  if (readingTime <= 0) {
    closeToast()
    return
  }
  // The loading toast was not visible yet: the screen still shows the previous message. If this message is the error of
  // an earlier attempt, the new attempt may have succeeded. So the message is closed early, but not before the user had
  // time to read it.
  if (isFailure) toastTimer = setTimeout(closeToast, readingTime)
}

/** During its first seconds, a message is not replaced by a loading toast, so that the user can read it. */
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
/** Resolves when the question on the screen is answered; undefined if there is none. */
let openQuestion: Promise<unknown> | undefined

/** Closes the question on the screen, as if the user had declined. */
export const dropQuestion = () => cancelQuestion()

/** Opens a dialog and returns a function that closes it. The dialog passes the user's answer to `onAnswer`. */
type OpenDialog<Answer> = (onAnswer: (answer?: Answer) => void) => () => void

/**
 * Shows a question and returns the answer. Only one question is open at a time. The answer is undefined if a newer
 * question replaces this one, or if the user leaves the page.
 */
function askQuestion<Answer>(open: OpenDialog<Answer>) {
  cancelQuestion()
  const answered = new Promise<Answer | undefined>((resolve) => {
    const endQuestion = (answer?: Answer) => {
      cancelQuestion = () => {}
      openQuestion = undefined
      close()
      resolve(answer)
    }
    const close = open(endQuestion)
    cancelQuestion = () => endQuestion(undefined)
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
 * Shows a message that the user has to confirm. If a question is on the screen, the message waits until the user has
 * answered: it may have nothing to do with the page that the user sees.
 */
export async function showAlert(message: string) {
  // When one question is answered, another one may open at once. So a single `await` is not enough.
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
    const isShown = ref(true)
    const container = document.body.appendChild(document.createElement('div'))
    const onClosed = () => {
      app.unmount()
      container.remove()
    }
    const app = createApp(() => h(dialog, { ...props, show: isShown.value, onAnswer, onClosed }))
    app.mount(container)
    const close = () => (isShown.value = false)
    return close
  })

/** Asks for a text. Throws a `SilentStop` if the user cancels. */
export async function showInput(text: string): Promise<string> {
  const typed = await askIn<string>(componentByTag('input-dialog')!, { text })
  if (typed === undefined) throw new SilentStop()
  return typed
}
