/** How soon, in milliseconds, and how near, in pixels, a tap is still taken for the one before. */
const REPEAT_TIMEOUT = 300
const REPEAT_DISTANCE = 24

interface Tap {
  /** The id of its pointer. */
  pointerId: number
  time: number
  x: number
  y: number
  /** What was hit, when that is meant to be tapped many times in a row. */
  repeatable?: Element | null
  isStray?: boolean
  hasClicked?: boolean
}

/** When the page that is seen came up, and when it had been drawn. */
let pageOpenedAt = -REPEAT_TIMEOUT
let pageDrawnAt = -REPEAT_TIMEOUT

/** Another page comes up: who taps soon after that, before it is drawn, or had begun to, means the one before. */
export function notePageChange(isNew = false) {
  pageOpenedAt = performance.now()
  if (!isNew) return
  pageDrawnAt = Infinity
  setTimeout(() => (pageDrawnAt = performance.now()))
}

/**
 * A tap that comes so soon after another at the same place, or after a page that came up between them, was meant for
 * what stood there before: only where both hit the same digits, or the same plus, does it count.
 */
const isRepeated = (tap: Tap, before?: Tap) =>
  !!before &&
  tap.time - Math.max(before.time, pageDrawnAt) < REPEAT_TIMEOUT &&
  Math.hypot(tap.x - before.x, tap.y - before.y) < REPEAT_DISTANCE &&
  !(tap.repeatable && tap.repeatable === before.repeatable)

const tapOf = ({ pointerId, timeStamp, clientX, clientY, target }: PointerEvent): Tap => ({
  pointerId,
  time: timeStamp,
  x: clientX,
  y: clientY,
  repeatable: (target as Element).closest?.('[data-repeat]'),
})

/** Some phones do not tell which finger clicks: there it is the last one that counts and has not clicked yet. */
const causedClick = (tap: Tap, finger?: number) =>
  finger === undefined ? !tap.isStray && !tap.hasClicked : tap.pointerId === finger

/**
 * Keeps stray taps from everything in the document. What counts is when the finger came down: a busy phone may get
 * round to a tap much later, and tell of the next finger before the first one clicks.
 */
export function stopStrayTaps() {
  /** The latest first, back to the one that clicked last. */
  let taps: Tap[] = []

  const stopIfStray = (event: Event, tap?: Tap) => {
    if (tap && !tap.isStray && tap.time >= Math.max(pageOpenedAt + REPEAT_TIMEOUT, pageDrawnAt))
      return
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
    // A click without a finger comes from a key, a label or a script.
    if (!event.detail) return
    const tap = taps.find((entry) => causedClick(entry, event.pointerId)) ?? taps[0]
    stopIfStray(event, tap)
    if (!tap) return
    tap.hasClicked = true
    taps = taps.slice(0, taps.indexOf(tap) + 1)
  }
  const onPointercancel = ({ pointerId }: PointerEvent) => {
    taps = taps.filter(({ pointerId: finger }) => finger !== pointerId)
  }
  document.addEventListener('pointerdown', onPointerdown, true)
  document.addEventListener('click', onClick, true)
  document.addEventListener('pointercancel', onPointercancel, true)
}
