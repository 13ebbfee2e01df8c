/** A tap is taken for a repetition of the previous one if it follows within this time (ms) and distance (px). */
const REPEAT_TIMEOUT = 300
const REPEAT_DISTANCE = 24

interface Tap {
  pointerId: number
  time: number
  x: number
  y: number
  /** The tapped element, if it is marked with `data-repeat`: it may be tapped quickly many times in a row. */
  repeatable?: Element | null
  isStray?: boolean
  hasClicked?: boolean
}

/** When another page has last become visible. */
let pageChangedAt = -REPEAT_TIMEOUT
/** When the latest new page was drawn; infinite until then. */
let pageDrawnAt = -REPEAT_TIMEOUT

/** Call when another page becomes visible. Taps that come shortly after that were meant for the previous page. */
export function notePageChange() {
  pageChangedAt = performance.now()
}

/** Call when a new page opens. Taps before it is drawn were meant for the previous page, too. */
export function noteNewPage() {
  notePageChange()
  pageDrawnAt = Infinity
  setTimeout(() => (pageDrawnAt = performance.now()))
}

/**
 * Whether a tap only repeats the previous one by mistake. If a new page was drawn between the two taps, the time counts
 * from its drawing: the user needs a moment to notice the new page. Quick taps on the same `data-repeat` element, e.g. a
 * digit, are no mistake.
 */
function isRepeated(tap: Tap, previous?: Tap) {
  if (!previous) return false
  if (tap.repeatable && tap.repeatable === previous.repeatable) return false
  const timeBetween = tap.time - Math.max(previous.time, pageDrawnAt)
  const distance = Math.hypot(tap.x - previous.x, tap.y - previous.y)
  return timeBetween < REPEAT_TIMEOUT && distance < REPEAT_DISTANCE
}

const tapOf = ({ pointerId, timeStamp, clientX, clientY, target }: PointerEvent): Tap => ({
  pointerId,
  time: timeStamp,
  x: clientX,
  y: clientY,
  repeatable: (target as Element).closest?.('[data-repeat]'),
})

/**
 * Finds the tap that has caused a click. `taps` begins with the newest one. Some phones do not report the `pointerId` of
 * a click: then it is the newest valid tap that has not caused a click yet.
 */
function findTapOfClick(taps: Tap[], pointerId?: number) {
  const isCause = (tap: Tap) =>
    pointerId === undefined ? !tap.isStray && !tap.hasClicked : tap.pointerId === pointerId
  return taps.find(isCause) ?? taps[0]
}

/**
 * Stops stray taps before the page notices them: repeated taps, and taps that were meant for the previous page. A click
 * is judged by the time at which its finger came down, since a busy phone may report the click much later, even after
 * the next finger.
 */
export function stopStrayTaps() {
  /** The latest taps, newest first. Taps before the last click are forgotten. */
  let taps: Tap[] = []

  const stopIfStray = (event: Event, tap?: Tap) => {
    const firstValidTime = Math.max(pageChangedAt + REPEAT_TIMEOUT, pageDrawnAt)
    const isValid = tap && !tap.isStray && tap.time >= firstValidTime
    if (isValid) return
    event.stopImmediatePropagation()
    if (event.type === 'click') event.preventDefault()
  }
  const onPointerdown = (event: PointerEvent) => {
    const tap = tapOf(event)
    tap.isStray = isRepeated(tap, taps[0])
    taps.unshift(tap)
    stopIfStray(event, tap)
  }
  const onClick = (event: PointerEvent) => {
    // A click that was caused by a key, a label or a script has `detail` 0. There is no tap to judge it by.
    if (event.detail === 0) return
    const tap = findTapOfClick(taps, event.pointerId)
    stopIfStray(event, tap)
    if (!tap) return
    tap.hasClicked = true
    taps = taps.slice(0, taps.indexOf(tap) + 1)
  }
  const onPointercancel = ({ pointerId }: PointerEvent) => {
    taps = taps.filter((tap) => tap.pointerId !== pointerId)
  }
  document.addEventListener('pointerdown', onPointerdown, true)
  document.addEventListener('click', onClick, true)
  document.addEventListener('pointercancel', onPointercancel, true)
}
