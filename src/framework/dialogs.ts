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

/** Who has shown the current loading toast. Only one toast is visible at a time. */
let loadingOwner: unknown
/** Until this time, a loading toast must not replace the current message. */
let messageEnds = 0
/** Whether the current message is an error. */
let isFailure = false
let toastTimer: ReturnType<typeof setTimeout> | undefined

export function showLoading(message = '', owner: unknown = 'app') {
  loadingOwner = owner
  clearTimeout(toastTimer)
  const show = () => showToast({ type: 'loading', message: message || COMMUNICATING, duration: 0 })
  const wait = messageEnds - Date.now()
  if (wait > 0) toastTimer = setTimeout(show, wait)
  else show()
}

/** Hides the loading toast of `owner`. Does nothing if a message or another owner's toast has replaced it. */
export function hideLoading(owner: unknown = 'app') {
  if (loadingOwner !== owner) return
  loadingOwner = undefined
  clearTimeout(toastTimer)
  const wait = messageEnds - Date.now()
  if (wait <= 0) closeToast()
  // The error on the screen is from an earlier attempt, and this one may have succeeded. So the error is hidden as soon
  // as it could be read.
  else if (isFailure) toastTimer = setTimeout(closeToast, wait)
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
  messageEnds = Date.now() + Math.min(seconds, READING_SECONDS) * 1000
  isFailure = message.type === 'fail'
  extraMillisecond = 1 - extraMillisecond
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

/**
 * Shows a question, one at a time. The promise always resolves: with undefined if a newer question replaces this one or
 * the page is left. `show` opens the dialog and returns a function that closes it.
 */
function askQuestion<Answer>(show: (answer: (given?: Answer) => void) => () => void) {
  cancelQuestion()
  const answered = new Promise<Answer | undefined>((resolve) => {
    const answer = (given?: Answer) => {
      cancelQuestion = () => {}
      openQuestion = undefined
      hide()
      resolve(given)
    }
    const hide = show(answer)
    cancelQuestion = answer
  })
  openQuestion = answered
  return answered
}

const options = {
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  // The browser history also changes when a page closes by itself.
  closeOnPopstate: false,
}

export const showAsk = async (message: string, title = '提示'): Promise<boolean> =>
  !!(await askQuestion<boolean>((answer) => {
    showConfirmDialog({ ...options, title, message }).then(
      () => answer(true),
      () => answer(),
    )
    return closeDialog
  }))

/**
 * Shows a message that the user has to confirm. It may concern a page that was left, so it does not replace an open
 * question but waits for it.
 */
export async function showAlert(message: string) {
  while (openQuestion) await openQuestion
  await askQuestion<void>((answer) => {
    void showDialog({ ...options, message }).then(() => answer())
    return closeDialog
  })
}

/**
 * Asks a question with a dialog component. The component is visible while its prop `show` is true. It emits `answer`,
 * without a value if the user cancels, and `closed` after its closing animation.
 */
export const askIn = <Answer>(dialog: ViewComponent, props: object) =>
  askQuestion<Answer>((answer) => {
    const show = ref(true)
    const container = document.body.appendChild(document.createElement('div'))
    const onClosed = () => {
      app.unmount()
      container.remove()
    }
    const app = createApp(() =>
      h(dialog, { ...props, show: show.value, onAnswer: answer, onClosed }),
    )
    app.mount(container)
    return () => (show.value = false)
  })

/** Asks for a text. Throws a `SilentStop` if the user cancels. */
export async function showInput(text: string): Promise<string> {
  const typed = await askIn<string>(componentByTag('input-dialog')!, { text })
  if (typed === undefined) throw new SilentStop()
  return typed
}
