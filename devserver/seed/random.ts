/** Numbers that look random and are the same each time. */
export function createRandom(seed: number) {
  let state = seed
  const next = () => {
    state = (state * 1103515245 + 12345) % 2147483648
    return state / 2147483648
  }
  return {
    /** A whole number from `from` to `to`. */
    integer: (from: number, to: number) => from + Math.floor(next() * (to - from + 1)),
    pick: <T>(list: readonly T[]) => list[Math.floor(next() * list.length)],
  }
}

export type Random = ReturnType<typeof createRandom>
