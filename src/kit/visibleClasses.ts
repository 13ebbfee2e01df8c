import type { ClassRow } from '@/server/contract'

/** The rows to draw while `selected` is chosen (0 = all), and those that lie open on the way to it. */
export function visibleClasses(rows: ClassRow[], selected: number) {
  const selectedClass = rows.find((row) => row.id === selected)
  const selectedPath = new Set(selectedClass?.path?.split(',').map(Number))

  const visible = rows.filter(
    (row) =>
      !row.parent_id ||
      selectedPath.has(row.id) ||
      (selectedClass && [selectedClass.parent_id, selectedClass.id].includes(row.parent_id)),
  )
  const active = visible.filter((row) => row.parent_id || selectedPath.has(row.id))
  return { visible, active }
}
