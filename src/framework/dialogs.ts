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

/** The id of the form, or the name of the module, that has shown the current loading toast. */
let loadingOwner: unknown
/** Until this time, a loading toast must not replace the current message, so that the user can read it. */
let keepMessageUntil = 0
/** Whether the current message is an error. */
let isErrorShown = false
let toastTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Shows a loading toast until `hideLoading` is called with the same `owner`. If a message is on the screen, the toast
 * appears only after the user could read that message.
 */
export function showLoading(message = '', owner: unknown = 'app') {
  loadingOwner = owner
  clearTimeout(toastTimer)
  const showLoadingToast = () =>
    showToast({ type: 'loading', message: message || COMMUNICATING, duration: 0 })
  const remainingReadingTime = keepMessageUntil - Date.now()
  if (remainingReadingTime > 0) toastTimer = setTimeout(showLoadingToast, remainingReadingTime)
  else showLoadingToast()
}

/** Hides the loading toast of `owner`. Does nothing if a message or another owner's toast has replaced it. */
export function hideLoading(owner: unknown = 'app') {
  if (loadingOwner !== owner) return
  loadingOwner = undefined
  clearTimeout(toastTimer)
  const remainingReadingTime = keepMessageUntil - Date.now()
  const isMessageStillShown = remainingReadingTime > 0
  if (!isMessageStillShown) {
    closeToast()
    return
  }
  // An error message may come from an earlier attempt, and the new attempt has succeeded. So it closes as soon as the
  // user had time to read it.
  if (isErrorShown) toastTimer = setTimeout(closeToast, remainingReadingTime)
}

/** How long the user needs to read a message. A loading toast does not replace the message before that. */
const READING_SECONDS = 1.5
/**
 * Alternates between 0 and 1 and is added to the duration of each message. If the same message is shown twice, its
 * options must differ: otherwise Vant does not restart the timer that closes it.
 */
let extraMillisecond = 0

function showMessage(message: ToastOptions, seconds: number) {
  loadingOwner = undefined
  clearTimeout(toastTimer)
  keepMessageUntil = Date.now() + Math.min(seconds, READING_SECONDS) * 1000
  isErrorShown = message.type === 'fail'
  extraMillisecond = extraMillisecond ? 0 : 1
  const durationUnlikeLast = seconds * 1000 + extraMillisecond
  showToast({ ...message, duration: durationUnlikeLast })
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  showMessage({ message }, seconds)
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (message) showMessage({ type: 'fail', icon: failIcon, message }, 3)
}

/** The question on the screen; undefined if there is none. */
let openQuestion: { answered: Promise<unknown>; cancel: () => void } | undefined

/** Closes the question on the screen, as if the user had declined. */
export const dropQuestion = () => openQuestion?.cancel()

/** Opens a dialog that passes the user's answer to `onAnswer`. Returns a function that closes the dialog. */
type OpenDialog<Answer> = (onAnswer: (answer?: Answer) => void) => () => void

/**
 * Shows a question and returns the answer. Only one question is open at a time. The answer is undefined if a newer
 * question replaces this one, or if the user leaves the page.
 */
function askQuestion<Answer>(openDialog: OpenDialog<Answer>) {
  dropQuestion()
  let resolveAnswer!: (answer?: Answer) => void
  const answered = new Promise<Answer | undefined>((resolve) => (resolveAnswer = resolve))
  const endQuestion = (answer?: Answer) => {
    openQuestion = undefined
    closeQuestion()
    resolveAnswer(answer)
  }
  const closeQuestion = openDialog(endQuestion)
  openQuestion = { answered, cancel: endQuestion }
  return answered
}

const dialogOptions = {
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  // By default, Vant closes a dialog whenever the browser history changes, also when a page closes by itself. The
  // question would disappear before the user can answer.
  closeOnPopstate: false,
}

/** Asks the user to confirm or cancel something. Returns whether the user has confirmed. */
export async function showAsk(message: string, title = '提示'): Promise<boolean> {
  const openDialog: OpenDialog<boolean> = (onAnswer) => {
    const confirm = () => onAnswer(true)
    const decline = () => onAnswer(false)
    showConfirmDialog({ ...dialogOptions, title, message }).then(confirm, decline)
    return closeDialog
  }
  const isConfirmed = await askQuestion(openDialog)
  return isConfirmed ?? false
}

/**
 * Shows a message that the user has to confirm. If a question is on the screen, the message waits until the user has
 * answered. Otherwise the message would replace the question.
 */
export async function showAlert(message: string) {
  // When one question is answered, another one may open at once. So a single `await` is not enough.
  while (openQuestion) await openQuestion.answered
  const openDialog: OpenDialog<void> = (onAnswer) => {
    void showDialog({ ...dialogOptions, message }).then(() => onAnswer())
    return closeDialog
  }
  await askQuestion(openDialog)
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
export async function showInput(question: string): Promise<string> {
  const inputDialog = componentByTag('input-dialog')!
  const typedText = await askIn<string>(inputDialog, { text: question })
  if (typedText === undefined) throw new SilentStop()
  return typedText
}
