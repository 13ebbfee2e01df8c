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

/** The loading toast's default text for commands. */
export const PLEASE_WAIT = '通讯中，请稍后...'
/** The loading toast's text if `showLoading` is called without a text. */
export const COMMUNICATING = '通讯中...'

/** The id of the form, or the name of the module, that has shown the current loading toast. */
let loadingOwner: unknown
/** Until this time, a loading toast must not replace the current message, so that the user can read it. */
let keepMessageUntil = 0
let isErrorShown = false
let toastTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Shows a loading toast until `hideLoading` is called with the same `owner`. A message on the screen stays long enough
 * to be read before the toast replaces it.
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
  const isLoadingToastShown = remainingReadingTime <= 0
  if (isLoadingToastShown) closeToast()
  // An error on the screen closes once there was time to read it. Other messages stay for their full time.
  else if (isErrorShown) toastTimer = setTimeout(closeToast, remainingReadingTime)
}

/** How long a message stays on the screen before a loading toast may replace it. */
const READING_SECONDS = 1.5
let lastDuration = 0

/** If a message is repeated while it is shown, Vant restarts its timer only if the duration has changed. */
function durationThatRestartsTimer(seconds: number) {
  const duration = seconds * 1000
  lastDuration = duration === lastDuration ? duration + 1 : duration
  return lastDuration
}

function showMessage(message: ToastOptions, seconds: number) {
  loadingOwner = undefined
  clearTimeout(toastTimer)
  keepMessageUntil = Date.now() + Math.min(seconds, READING_SECONDS) * 1000
  isErrorShown = message.type === 'fail'
  showToast({ ...message, duration: durationThatRestartsTimer(seconds) })
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  showMessage({ message }, seconds)
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (message) showMessage({ type: 'fail', icon: failIcon, message }, 3)
}

/** Resolves when the question on the screen is answered; undefined if there is no question. */
let openQuestion: Promise<unknown> | undefined
let cancelQuestion = () => {}

/** Closes the question on the screen, as if the user had declined. */
export function dropQuestion() {
  if (openQuestion) cancelQuestion()
}

/**
 * Shows a question and returns the answer. `openDialog` opens a dialog that passes the answer to `onAnswer`. The answer
 * is undefined if a newer question replaces the question, or if the user leaves the page.
 */
function askQuestion<Answer>(
  openDialog: (onAnswer: (answer?: Answer) => void) => void,
  closeDialog: () => void,
) {
  dropQuestion()
  const answered = new Promise<Answer | undefined>((resolve) => {
    const endQuestion = (answer?: Answer) => {
      openQuestion = undefined
      closeDialog()
      resolve(answer)
    }
    cancelQuestion = endQuestion
    openDialog(endQuestion)
  })
  openQuestion = answered
  return answered
}

const dialogOptions = {
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  // By default, Vant closes a dialog when the browser history changes, e.g. because a page closes by itself.
  closeOnPopstate: false,
}

export async function showAsk(message: string, title = '提示'): Promise<boolean> {
  const isConfirmed = await askQuestion<boolean>((onAnswer) => {
    const confirm = () => onAnswer(true)
    const decline = () => onAnswer(false)
    showConfirmDialog({ ...dialogOptions, title, message }).then(confirm, decline)
  }, closeDialog)
  return !!isConfirmed
}

/**
 * Shows a message that the user has to confirm. If a question is on the screen, the message waits until the user has
 * answered. Otherwise the message would replace the question.
 */
export async function showAlert(message: string) {
  // When one question is answered, another one may open at once. So a single `await` is not enough.
  while (openQuestion) await openQuestion
  await askQuestion((onAnswer) => {
    void showDialog({ ...dialogOptions, message }).then(() => onAnswer())
  }, closeDialog)
}

/** Adds a dialog to the page. Removes it when it emits `closed`. */
function mountDialog(dialog: ViewComponent, getProps: () => object) {
  const container = document.body.appendChild(document.createElement('div'))
  const app = createApp(() => h(dialog, { ...getProps(), onClosed: removeDialog }))
  app.mount(container)

  function removeDialog() {
    app.unmount()
    container.remove()
  }
}

/**
 * Asks a question with a dialog component. The component must be visible while its prop `show` is true. It must emit
 * `answer` (without a value if the user cancels), and `closed` after its closing animation.
 */
export function askIn<Answer>(dialog: ViewComponent, props: object) {
  const isShown = ref(true)
  const hideDialog = () => (isShown.value = false)
  return askQuestion<Answer>((onAnswer) => {
    mountDialog(dialog, () => ({ ...props, show: isShown.value, onAnswer }))
  }, hideDialog)
}

/** Asks for a text. If the user cancels, throws a `SilentStop`, which ends the command without a message. */
export async function showInput(question: string): Promise<string> {
  const inputDialog = componentByTag('input-dialog')!
  const typedText = await askIn<string>(inputDialog, { text: question })
  if (typedText === undefined) throw new SilentStop()
  return typedText
}
