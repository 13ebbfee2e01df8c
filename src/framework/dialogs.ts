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
import failIcon from './fail.svg?inline'
import { componentByTag } from './registry'

/** What the toast of most requests says. */
export const PLEASE_WAIT = '通讯中，请稍后...'
/** The shorter one, of payments among others. A toast without words of its own says it, too. */
export const COMMUNICATING = '通讯中...'

/** One toast is on screen at a time; this is whose it is while it is a loading one. */
let loadingOwner: unknown
/** Until when a message can't be taken away by a loading toast, which waits for that. */
let messageEnds = 0
/** The message on screen tells a failure. */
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

/** Takes the owner's loading toast away, never a tip or a toast of others that has come since. */
export function hideLoading(owner: unknown = 'app') {
  if (loadingOwner !== owner) return
  loadingOwner = undefined
  clearTimeout(toastTimer)
  const wait = messageEnds - Date.now()
  if (wait <= 0) closeToast()
  // The next try may have succeeded: nobody is to read of the failure there.
  else if (isFailure) toastTimer = setTimeout(closeToast, wait)
}

/** How many seconds it takes to read a message. */
const READING_SECONDS = 1.5
/** A millisecond more every other time: the kit lets a toast run out that is shown again unchanged. */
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
/** There while something is asked. */
let openQuestion: Promise<unknown> | undefined

/** Takes the question on screen away, as if it had been declined. */
export const dropQuestion = () => cancelQuestion()

/**
 * Asks one thing at a time, and whoever asks always hears: with nothing when something newer is asked or
 * the page was left. `show` answers how to take the question off the screen.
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
  // The history also moves when a page has closed by itself.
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

/** Tells something that has happened, perhaps to another page: it waits for what is being asked. */
export async function showAlert(message: string) {
  while (openQuestion) await openQuestion
  await askQuestion<void>((answer) => {
    void showDialog({ ...options, message }).then(() => answer())
    return closeDialog
  })
}

/**
 * Asks in a component of its own. It shows while `show` says so, emits `answer`, with nothing when the
 * operator leaves it, and `closed` once it has left the screen.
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

/** Asks for a text; fails without a message when the operator cancels. */
export async function showInput(text: string): Promise<string> {
  const typed = await askIn<string>(componentByTag('input-dialog')!, { text })
  if (typed === undefined) throw new Error('')
  return typed
}
