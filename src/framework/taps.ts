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

/** When the visible page was opened, and when it was drawn. */
let pageOpenedAt = -REPEAT_TIMEOUT
let pageDrawnAt = -REPEAT_TIMEOUT

/**
 * Call when another page becomes visible. Taps that come shortly after that, or before the new page is drawn, were
 * meant for the previous page.
 */
export function notePageChange(isNew = false) {
  pageOpenedAt = performance.now()
  if (!isNew) return
  pageDrawnAt = Infinity
  setTimeout(() => (pageDrawnAt = performance.now()))
}

/**
 * Whether a tap only repeats the previous one by mistake. If a page was drawn between them, the time counts from then,
 * since the user has aimed at what was there before. Quick taps on the same `data-repeat` element, e.g. a digit, are no
 * mistake.
 */
function isRepeated(tap: Tap, before?: Tap) {
  if (!before) return false
  if (tap.repeatable && tap.repeatable === before.repeatable) return false
  const timeBetween = tap.time - Math.max(before.time, pageDrawnAt)
  const distance = Math.hypot(tap.x - before.x, tap.y - before.y)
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
 * Whether this tap has caused a click with the given pointer id. On phones that do not report the id, it is the latest
 * valid tap without a click.
 */
const causedClick = (tap: Tap, finger?: number) =>
  finger === undefined ? !tap.isStray && !tap.hasClicked : tap.pointerId === finger

/**
 * Stops stray taps before the page notices them. What counts is when the finger came down: a busy phone may report the
 * click much later, even after the next finger.
 */
export function stopStrayTaps() {
  /** Newest first, back to the last one that has caused a click. */
  let taps: Tap[] = []

  const stopIfStray = (event: Event, tap?: Tap) => {
    const firstValidTime = Math.max(pageOpenedAt + REPEAT_TIMEOUT, pageDrawnAt)
    if (tap && !tap.isStray && tap.time >= firstValidTime) return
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
    // Clicks by a key, a label or a script have no `detail`.
    if (!event.detail) return
    const tap = taps.find((entry) => causedClick(entry, event.pointerId)) ?? taps[0]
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
