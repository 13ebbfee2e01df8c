/** A tap counts as an accidental second tap if it follows the previous tap within this time (ms) and distance (px). */
const REPEAT_TIMEOUT = 300
const REPEAT_DISTANCE = 24

interface Tap {
  pointerId: number
  time: number
  x: number
  y: number
  /** The tapped element if it has the attribute `data-repeat`: such an element may be tapped many times in a row. */
  repeatableElement?: Element | null
  /** Whether the tap only repeats the previous one by mistake. */
  isAccidental?: boolean
  hasClicked?: boolean
}

const NOT_DRAWN_YET = Infinity

/** When another page last became visible. */
let pageChangedAt = -REPEAT_TIMEOUT
/** When the last new page was drawn. */
let pageDrawnAt = -REPEAT_TIMEOUT

/**
 * Must be called when another page becomes visible. Taps shortly after that were meant for the previous page and are
 * ignored.
 */
export function ignoreTapsBriefly() {
  pageChangedAt = performance.now()
}

/** Must be called when a new page opens. Taps are ignored until the page is drawn, and for a short time in any case. */
export function ignoreTapsUntilDrawn() {
  ignoreTapsBriefly()
  pageDrawnAt = NOT_DRAWN_YET
  setTimeout(() => (pageDrawnAt = performance.now()))
}

/**
 * Whether a tap only repeats the previous one by mistake. If a new page was drawn between the two taps, the time is
 * measured from that moment, because the user needs some time to notice the new page. Quick taps on the same
 * `data-repeat` element, e.g. a digit, are no mistake.
 */
function isAccidentalRepeat(tap: Tap, previous?: Tap) {
  if (!previous) return false
  const isOnSameRepeatable =
    tap.repeatableElement && tap.repeatableElement === previous.repeatableElement
  if (isOnSameRepeatable) return false
  const timeBetween = tap.time - Math.max(previous.time, pageDrawnAt)
  const distance = Math.hypot(tap.x - previous.x, tap.y - previous.y)
  return timeBetween < REPEAT_TIMEOUT && distance < REPEAT_DISTANCE
}

/** Whether a tap came so early after a page change that the user meant the previous page. */
const isForPreviousPage = ({ time }: Tap) =>
  time < pageDrawnAt || time < pageChangedAt + REPEAT_TIMEOUT

const createTap = ({ pointerId, timeStamp, clientX, clientY, target }: PointerEvent): Tap => ({
  pointerId,
  time: timeStamp,
  x: clientX,
  y: clientY,
  repeatableElement: (target as Element).closest?.('[data-repeat]'),
})

/**
 * Finds the tap that has caused a click: the one with the same `pointerId`. Some phones do not report the `pointerId`
 * of a click. In that case, it is the newest tap that was no accident and has not caused a click yet.
 */
function findTapOfClick(newestFirst: Tap[], pointerId?: number) {
  const isSamePointer = (tap: Tap) => tap.pointerId === pointerId
  const isWaitingForClick = (tap: Tap) => !tap.isAccidental && !tap.hasClicked
  const isCause = pointerId === undefined ? isWaitingForClick : isSamePointer
  const newestTap = newestFirst[0]
  return newestFirst.find(isCause) ?? newestTap
}

/**
 * Stops stray taps before the page notices them: accidental second taps, and taps that were meant for the previous
 * page.
 *
 * A tap causes a `pointerdown` event and then a `click`. Whether the click is stray depends on the time of
 * `pointerdown`, because a busy phone may report the click much later, even after the next tap.
 */
export function stopStrayTaps() {
  /** The latest taps, newest first. Taps before the last click are forgotten. */
  let taps: Tap[] = []

  const stopIfStray = (event: Event, tap?: Tap) => {
    const isStray = !tap || tap.isAccidental || isForPreviousPage(tap)
    if (!isStray) return
    event.stopImmediatePropagation()
    if (event.type === 'click') event.preventDefault()
  }
  const stopStrayTouch = (event: PointerEvent) => {
    const previousTap = taps[0]
    const tap = createTap(event)
    tap.isAccidental = isAccidentalRepeat(tap, previousTap)
    taps.unshift(tap)
    stopIfStray(event, tap)
  }
  const stopStrayClick = (event: PointerEvent) => {
    // `detail` is 0 if a key, a label or a script has caused the click. Such a click has no tap and is never stray.
    const isCausedByTap = event.detail !== 0
    if (!isCausedByTap) return
    const tap = findTapOfClick(taps, event.pointerId)
    stopIfStray(event, tap)
    if (!tap) return
    tap.hasClicked = true
    const olderTapsStart = taps.indexOf(tap) + 1
    taps = taps.slice(0, olderTapsStart)
  }
  const forgetCancelledTap = ({ pointerId }: PointerEvent) => {
    taps = taps.filter((tap) => tap.pointerId !== pointerId)
  }
  document.addEventListener('pointerdown', stopStrayTouch, true)
  document.addEventListener('click', stopStrayClick, true)
  document.addEventListener('pointercancel', forgetCancelledTap, true)
}
