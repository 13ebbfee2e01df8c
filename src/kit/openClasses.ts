import type { ClassRow } from '@/server/contract'

/** The rows to draw while `selected` is chosen (0 = all), and those that lie open on the way to it. */
export function openClasses(rows: ClassRow[], selected: number) {
  const chosen = rows.find((row) => row.id === selected)
  const way = new Set(chosen?.path?.split(',').map(Number))

  const drawn = rows.filter(
    (row) =>
      !row.parent_id ||
      way.has(row.id) ||
      (chosen && [chosen.parent_id, chosen.id].includes(row.parent_id)),
  )
  const active = drawn.filter((row) => row.parent_id || way.has(row.id))
  return { drawn, active }
}
