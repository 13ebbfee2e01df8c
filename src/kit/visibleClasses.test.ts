/*
 * Checks, on two small trees with the top classes 1 and 5, which classes are visible for a
 * selection and which of them form the selected branch. The results are compared as lists of ids,
 * so they must also keep the order of the rows.
 */
import { expect, test } from 'vitest'
import type { ClassRow } from '@/server/contract'
import { visibleClasses } from './visibleClasses'

const rows = [
  { id: 1, parent_id: 0, path: '1', name: 'A' },
  { id: 2, parent_id: 1, path: '1,2', name: 'B' },
  { id: 4, parent_id: 2, path: '1,2,4', name: 'D' },
  { id: 5, parent_id: 0, path: '5', name: 'E' },
  { id: 6, parent_id: 5, path: '5,6', name: 'F' },
]

test.each([
  ['no selection shows the top classes', 0, [1, 5], []],
  ['a top class shows its subclasses', 1, [1, 2, 5], [1, 2]],
  ['a subclass shows its parents, siblings and subclasses', 2, [1, 2, 4, 5], [1, 2, 4]],
  ['a class on the lowest level shows its parents', 4, [1, 2, 4, 5], [1, 2, 4]],
  ['an unknown class counts as no selection', 9, [1, 5], []],
])('%s', (_, selected, visible, selectedBranch) => {
  const classes = visibleClasses(rows, selected)
  expect(classes.visible.map((row) => row.id)).toEqual(visible)
  expect(classes.selectedBranch.map((row) => row.id)).toEqual(selectedBranch)
})

test('the parent 0 and the path of a class may be missing', () => {
  const incomplete = [{ id: 1 }, { id: 2, parent_id: 1 }, { id: 3 }] as ClassRow[]
  // Without a path no ancestors are known. Class 2 is visible because its `parent_id` equals the
  // selected id 1, and classes 1 and 3 because a missing parent counts like 0.
  expect(visibleClasses(incomplete, 1).visible.map((row) => row.id)).toEqual([1, 2, 3])
})
