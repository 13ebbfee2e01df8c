const REPETITIONS = 16

/** The median time in milliseconds from a press until the next frame is drawn. The elements are pressed in turn. */
export const medianTimeUntilDrawn = (page, selectors, event) =>
  page.evaluate(
    async ([pressed, type, tries]) => {
      const times = []
      for (let attempt = 0; attempt < tries; attempt++) {
        const element = document.querySelector(pressed[attempt % pressed.length])
        const start = performance.now()
        element.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true }))
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
        times.push(performance.now() - start)
      }
      return times.sort((a, b) => a - b)[tries / 2]
    },
    [selectors, event, REPETITIONS],
  )

/**
 * Calls `measure` at full speed and with a processor four times slower, with the time limit for a tap in
 * milliseconds.
 */
export async function withFastAndSlowProcessor(page, measure) {
  const devtools = await page.context().newCDPSession(page)
  for (const [rate, limit, processor] of [
    [1, 34, ''],
    [4, 100, ', processor four times slower'],
  ]) {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate })
    await measure(limit, processor)
  }
}
