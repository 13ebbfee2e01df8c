import type { ClassRow } from '@/server/contract'

/**
 * Chooses which goods classes the class tree shows. `selectedID` is the selected class, or 0 for none.
 *
 * `visible` contains all top classes, and the ancestors, siblings and subclasses of the selected class.
 * `selectedBranch` is the part of `visible` that belongs to the same top class as the selected class.
 */
export function visibleClasses(classes: ClassRow[], selectedID: number) {
  const selected = classes.find(({ id }) => id === selectedID)
  const pathToSelected = new Set(selected?.path?.split(',').map(Number))
  const expandedIDs = selected ? [selected.parent_id, selected.id] : []

  const isTopClass = ({ parent_id }: ClassRow) => !parent_id
  const isOnPathToSelected = ({ id }: ClassRow) => pathToSelected.has(id)
  const isInExpandedClass = ({ parent_id }: ClassRow) => expandedIDs.includes(parent_id)

  const isVisible = (row: ClassRow) =>
    isTopClass(row) || isOnPathToSelected(row) || isInExpandedClass(row)

  const visible = classes.filter(isVisible)
  const selectedBranch = visible.filter((row) => isOnPathToSelected(row) || !isTopClass(row))
  return { visible, selectedBranch }
}
