/** Creates random numbers that are the same on every run with the same seed. */
export function createRandom(seed: number) {
  let state = seed
  const next = () => {
    state = (state * 1103515245 + 12345) % 2147483648
    return state / 2147483648
  }
  return {
    /** An integer from `from` to `to`, both included. */
    integer: (from: number, to: number) => from + Math.floor(next() * (to - from + 1)),
    pick: <T>(list: readonly T[]) => list[Math.floor(next() * list.length)],
  }
}

export type Random = ReturnType<typeof createRandom>
