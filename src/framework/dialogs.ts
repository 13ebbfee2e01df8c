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
import { screenOf } from './registry'

/** What the toast of most requests says. */
export const PLEASE_WAIT = '通讯中，请稍后...'
/** The shorter one, of payments among others. A toast without words of its own says it, too. */
export const COMMUNICATING = '通讯中...'

/** One toast is on screen at a time; this is whose it is while it is a loading one. */
let loader: unknown
/** Until when a message can't be taken away by a loading toast, which waits for that. */
let readUntil = 0
/** The message on screen tells a failure. */
let isFailure = false
let waiting: ReturnType<typeof setTimeout> | undefined

export function showLoading(message = '', owner: unknown = 'app') {
  loader = owner
  clearTimeout(waiting)
  const show = () => showToast({ type: 'loading', message: message || COMMUNICATING, duration: 0 })
  const wait = readUntil - Date.now()
  if (wait > 0) waiting = setTimeout(show, wait)
  else show()
}

/** Takes the owner's loading toast away, never a tip or a toast of others that has come since. */
export function hideLoading(owner: unknown = 'app') {
  if (loader !== owner) return
  loader = undefined
  clearTimeout(waiting)
  const wait = readUntil - Date.now()
  if (wait <= 0) closeToast()
  // The next try may have succeeded: nobody is to read of the failure there.
  else if (isFailure) waiting = setTimeout(closeToast, wait)
}

/** How many seconds it takes to read a message. */
const READ = 1.5
/** A millisecond more every other time: the kit lets a toast run out that is shown again unchanged. */
let odd = 0

function tell(message: ToastOptions, seconds: number) {
  loader = undefined
  clearTimeout(waiting)
  readUntil = Date.now() + Math.min(seconds, READ) * 1000
  isFailure = message.type === 'fail'
  odd = 1 - odd
  showToast({ ...message, duration: seconds * 1000 + odd })
}

export function showTip(message: string, seconds = 3, onClose?: () => void) {
  tell({ message }, seconds)
  if (onClose) setTimeout(onClose, seconds * 1000)
}

export function showError(message: string) {
  if (message) tell({ type: 'fail', icon: failIcon, message }, 3)
}

let drop = () => {}
/** There while something is asked. */
let question: Promise<unknown> | undefined

/** Takes the question on screen away, as if it had been declined. */
export const dropQuestion = () => drop()

/**
 * Asks one thing at a time, and whoever asks always hears: with nothing when something newer is asked or
 * the page was left. `show` answers how to take the question off the screen.
 */
function ask<Answer>(show: (answer: (given?: Answer) => void) => () => void) {
  drop()
  const asked = new Promise<Answer | undefined>((resolve) => {
    const answer = (given?: Answer) => {
      drop = () => {}
      question = undefined
      hide()
      resolve(given)
    }
    const hide = show(answer)
    drop = answer
  })
  question = asked
  return asked
}

const options = {
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  // The history also moves when a page has closed by itself.
  closeOnPopstate: false,
}

export const showAsk = async (message: string, title = '提示'): Promise<boolean> =>
  !!(await ask<boolean>((answer) => {
    showConfirmDialog({ ...options, title, message }).then(
      () => answer(true),
      () => answer(),
    )
    return closeDialog
  }))

/** Tells something that has happened, perhaps to another page: it waits for what is being asked. */
export async function showAlert(message: string) {
  while (question) await question
  await ask<void>((answer) => {
    void showDialog({ ...options, message }).then(() => answer())
    return closeDialog
  })
}

/**
 * Asks in a component of its own. It shows while `show` says so, emits `answer`, with nothing when the
 * operator leaves it, and `closed` once it has left the screen.
 */
export const askIn = <Answer>(dialog: ViewComponent, props: object) =>
  ask<Answer>((answer) => {
    const show = ref(true)
    const place = document.body.appendChild(document.createElement('div'))
    const onClosed = () => {
      app.unmount()
      place.remove()
    }
    const app = createApp(() =>
      h(dialog, { ...props, show: show.value, onAnswer: answer, onClosed }),
    )
    app.mount(place)
    return () => (show.value = false)
  })

/** Asks for a text; fails without a message when the operator cancels. */
export async function showInput(text: string): Promise<string> {
  const typed = await askIn<string>(screenOf('input-dialog')!, { text })
  if (typed === undefined) throw new Error('')
  return typed
}
