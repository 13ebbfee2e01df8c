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
  isStray?: boolean
  hasClicked?: boolean
}

/** When another page last became visible. */
let pageChangedAt = -REPEAT_TIMEOUT
/** When the last new page was drawn; infinite while it is not drawn yet. */
let pageDrawnAt = -REPEAT_TIMEOUT

/**
 * Must be called when another page becomes visible. Taps shortly after that were meant for the previous page and are
 * ignored.
 */
export function ignoreTapsBriefly() {
  pageChangedAt = performance.now()
}

/** Must be called when a new page opens. Like `notePageChange`, but taps are also ignored until the new page is drawn. */
export function ignoreTapsUntilDrawn() {
  ignoreTapsBriefly()
  pageDrawnAt = Infinity
  setTimeout(() => (pageDrawnAt = performance.now()))
}

/**
 * Whether a tap only repeats the previous one by mistake. If a new page was drawn between the two taps, the time is
 * measured from that moment, because the user needs some time to notice the new page. Quick taps on the same
 * `data-repeat` element, e.g. a digit, are no mistake.
 */
function isRepeated(tap: Tap, previous?: Tap) {
  if (!previous) return false
  if (tap.repeatableElement && tap.repeatableElement === previous.repeatableElement) return false
  const timeBetween = tap.time - Math.max(previous.time, pageDrawnAt)
  const distance = Math.hypot(tap.x - previous.x, tap.y - previous.y)
  return timeBetween < REPEAT_TIMEOUT && distance < REPEAT_DISTANCE
}

const tapOf = ({ pointerId, timeStamp, clientX, clientY, target }: PointerEvent): Tap => ({
  pointerId,
  time: timeStamp,
  x: clientX,
  y: clientY,
  repeatableElement: (target as Element).closest?.('[data-repeat]'),
})

/**
 * Finds the tap that has caused a click. `taps` begins with the newest tap. Some phones do not report the `pointerId` of
 * a click. In that case, the newest valid tap that has not caused a click yet is chosen.
 */
function findTapOfClick(taps: Tap[], pointerId?: number) {
  const cause =
    pointerId === undefined
      ? taps.find((tap) => !tap.isStray && !tap.hasClicked)
      : taps.find((tap) => tap.pointerId === pointerId)
  return cause ?? taps[0]
}

/**
 * Stops stray taps before the page notices them: accidental second taps, and taps that were meant for the previous page.
 * For a click, the time at which the finger touched the screen counts. A busy phone may report the click much later, even
 * after the next touch.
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
    // `detail` is 0 if a key, a label or a script has caused the click. Such a click has no tap and is always valid.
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
