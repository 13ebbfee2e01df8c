/** How soon, in milliseconds, and how near, in pixels, a tap is still taken for the one before. */
const SOON = 300
const NEAR = 24

interface Tap {
  time: number
  x: number
  y: number
  /** What was hit, when that is meant to be tapped many times in a row. */
  repeat?: Element | null
}

let pageCame = -SOON

/** Another page has come up: who taps right after it, or had begun to, means the one before. */
export const pageComes = () => void (pageCame = performance.now())

/**
 * A tap that comes so soon after another at the same place was meant for what stood there before: only
 * where both hit the same digits, or the same plus, does it count.
 */
const repeats = (tap: Tap, before?: Tap) =>
  !!before &&
  tap.time - before.time < SOON &&
  Math.hypot(tap.x - before.x, tap.y - before.y) < NEAR &&
  !(tap.repeat && tap.repeat === before.repeat)

const tapOf = ({ timeStamp, clientX, clientY, target }: MouseEvent): Tap => ({
  time: timeStamp,
  x: clientX,
  y: clientY,
  repeat: (target as Element).closest?.('[data-repeat]'),
})

/**
 * Keeps stray taps from everything in the document. What counts is when the finger came down: a busy phone may get
 * round to a tap much later.
 */
export function stopStrayTaps() {
  let tap: Tap | undefined
  let isStray = false

  const stop = (event: MouseEvent) => {
    if (!isStray && tap && tap.time - pageCame >= SOON) return
    event.stopImmediatePropagation()
    if (event.type === 'click') event.preventDefault()
  }
  const begin = (event: MouseEvent) => {
    const before = tap
    tap = tapOf(event)
    isStray = repeats(tap, before)
    stop(event)
  }
  const end = (event: MouseEvent) => {
    // A click without a finger comes from a key, a label or a script.
    if (event.detail) stop(event)
  }
  document.addEventListener('pointerdown', begin, true)
  document.addEventListener('click', end, true)
}
