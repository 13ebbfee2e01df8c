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

  const isTopClass = ({ parent_id }: ClassRow) => !parent_id
  const isSiblingOrSubclass = (row: ClassRow) =>
    !isTopClass(row) && [selected?.parent_id, selected?.id].includes(row.parent_id)
  const isInSelectedBranch = (row: ClassRow) =>
    pathToSelected.has(row.id) || isSiblingOrSubclass(row)

  return {
    visible: classes.filter((row) => isTopClass(row) || isInSelectedBranch(row)),
    selectedBranch: classes.filter(isInSelectedBranch),
  }
}
