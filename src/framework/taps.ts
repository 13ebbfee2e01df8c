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

/**
 * A tap that comes so soon after another at the same place was meant for what stood there before: only
 * where both hit the same digits, or the same plus, does it count.
 */
export const isStray = (tap: Tap, before?: Tap) =>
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

/** Keeps stray taps from everything in the document, by the time at which they were made. */
export function stopStrayTaps() {
  for (const type of ['pointerdown', 'click'] as const) {
    let before: Tap | undefined
    const check = (event: MouseEvent) => {
      // A click without a finger comes from a key, a label or a script.
      if (type === 'click' && !event.detail) return
      const tap = tapOf(event)
      if (isStray(tap, before)) {
        event.stopImmediatePropagation()
        if (type === 'click') event.preventDefault()
      }
      before = tap
    }
    document.addEventListener(type, check, true)
  }
}
