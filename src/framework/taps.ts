/** A tap counts as an accidental second tap if it follows the previous tap within this time (ms) and distance (px). */
const REPEAT_TIMEOUT = 300
const REPEAT_DISTANCE = 24

interface Tap {
  pointerId: number
  time: number
  x: number
  y: number
  /** The innermost tapped element with the attribute `data-repeat`, if any. It may be tapped many times in a row. */
  repeatableElement?: Element | null
  /** The tapped button, if any, and its place on the screen. */
  button?: HTMLElement | null
  buttonArea?: DOMRect
  /** Whether this is the second tap of an accidental double tap. */
  isAccidental?: boolean
  hasClicked?: boolean
  isMouse: boolean
}

const NOT_DRAWN_YET = Infinity

let ignoreTapsUntil = 0
/** When the newest page or sheet was drawn. Earlier taps are ignored. */
let pageDrawnAt = 0

/**
 * Must be called when another page becomes visible. Taps shortly afterwards were meant for the previous page and are
 * ignored.
 */
export function ignoreTapsBriefly() {
  ignoreTapsUntil = performance.now() + REPEAT_TIMEOUT
}

/**
 * Must be called when a new page opens, or a sheet that has waited for the server. Taps from before the page is drawn
 * are ignored, and so is a second tap at the same place shortly afterwards.
 */
export function ignoreTapsUntilDrawn() {
  pageDrawnAt = NOT_DRAWN_YET
  // Vue renders the page before the next timer runs.
  const notePageDrawn = () => (pageDrawnAt = performance.now())
  setTimeout(notePageDrawn)
}

/**
 * Whether a tap follows the previous tap so soon that it must be a mistake. If a new page or sheet was drawn in
 * between, the time counts from the drawing, because the user has to notice the change first. Quick taps within the
 * same `data-repeat` element, e.g. on the digits of a keypad, are no mistake.
 */
function isAccidentalRepeat(tap: Tap, previous?: Tap) {
  if (!previous) return false
  const isOnSameRepeatable =
    tap.repeatableElement && tap.repeatableElement === previous.repeatableElement
  if (isOnSameRepeatable) return false
  const countedFrom = Math.max(previous.time, pageDrawnAt)
  const isQuick = tap.time - countedFrom < REPEAT_TIMEOUT
  const isNear = Math.hypot(tap.x - previous.x, tap.y - previous.y) < REPEAT_DISTANCE
  return isQuick && (isNear || isOnClosedButton(tap, previous))
}

/** Whether the previous tap has closed a button, e.g. "完成" of a sheet, and this tap was meant for the same button. */
function isOnClosedButton({ x, y }: Tap, { button, buttonArea }: Tap) {
  if (!button || !buttonArea) return false
  const { left, right, top, bottom } = buttonArea
  const isInArea = x >= left && x <= right && y >= top && y <= bottom
  return isInArea && getComputedStyle(button).visibility !== 'visible'
}

/** Whether a tap came so early after a page change that the user meant the previous page. */
const isForPreviousPage = ({ time }: Tap) => time < pageDrawnAt || time < ignoreTapsUntil

function createTap(event: PointerEvent): Tap {
  const { pointerId, pointerType, timeStamp, clientX, clientY, target } = event
  const button = (target as Element).closest?.('button')
  return {
    pointerId,
    time: timeStamp,
    x: clientX,
    y: clientY,
    repeatableElement: (target as Element).closest?.('[data-repeat]'),
    button,
    buttonArea: button?.getBoundingClientRect(),
    isMouse: pointerType === 'mouse',
  }
}

/**
 * Finds the tap that has caused a click: the tap with the same `pointerId`. If the phone does not report the click's
 * `pointerId`, finds the newest tap that was not accidental and has not caused a click yet.
 */
function findTapOfClick(taps: Tap[], pointerId?: number) {
  const hasSamePointer = (tap: Tap) => tap.pointerId === pointerId
  const mayStillClick = (tap: Tap) => !tap.isAccidental && !tap.hasClicked
  const newestFirst = [...taps].reverse()
  const tapOfClick = newestFirst.find(pointerId === undefined ? mayStillClick : hasSamePointer)
  return tapOfClick ?? newestFirst[0]
}

/**
 * Stops stray taps before the page notices them: accidental second taps, and taps that were meant for the previous
 * page.
 *
 * A tap causes a `pointerdown` event and then a `click`. A busy phone may report the click much later, even after the
 * next tap. So each click is matched with its `pointerdown`, which tells when the user has tapped.
 */
export function stopStrayTaps() {
  /** The last tap that caused a click, and all taps since then. */
  let taps: Tap[] = []

  const stopIfStray = (event: Event, tap?: Tap) => {
    const isStray = !tap || tap.isAccidental || isForPreviousPage(tap)
    if (!isStray) return
    event.stopImmediatePropagation()
    if (event.type === 'click') event.preventDefault()
  }
  const forgetTapsBefore = (tap: Tap) => {
    taps = taps.slice(taps.indexOf(tap))
  }
  const onPointerDown = (event: PointerEvent) => {
    const previousTap = taps.at(-1)
    const tap = createTap(event)
    tap.isAccidental = isAccidentalRepeat(tap, previousTap)
    taps.push(tap)
    stopIfStray(event, tap)
  }
  const onClick = (event: PointerEvent) => {
    // If a key or script has caused the click, `detail` is 0 or missing. Such clicks are never stray.
    const isCausedByTap = event.detail > 0
    if (!isCausedByTap) return
    const tap = findTapOfClick(taps, event.pointerId)
    stopIfStray(event, tap)
    if (!tap) return
    // Otherwise, the next Enter or space would press the button again.
    if (tap.isMouse) tap.button?.blur()
    tap.hasClicked = true
    forgetTapsBefore(tap)
  }
  const forgetCancelledTap = ({ pointerId }: PointerEvent) => {
    taps = taps.filter((tap) => tap.pointerId !== pointerId)
  }
  document.addEventListener('pointerdown', onPointerDown, true)
  document.addEventListener('click', onClick, true)
  document.addEventListener('pointercancel', forgetCancelledTap, true)
}
