import type { ClassRow } from '@/server/contract'

/** The classes to show while one is selected (0: all). `active` are its top class and all visible subclasses. */
export function visibleClasses(rows: ClassRow[], selected: number) {
  const selectedClass = rows.find((row) => row.id === selected)
  const selectedPath = new Set(selectedClass?.path?.split(',').map(Number))

  const expanded = selectedClass ? [selectedClass.parent_id, selectedClass.id] : []

  const visible = rows.filter(
    ({ id, parent_id }) => !parent_id || selectedPath.has(id) || expanded.includes(parent_id),
  )
  const active = visible.filter((row) => row.parent_id || selectedPath.has(row.id))
  return { visible, active }
}
