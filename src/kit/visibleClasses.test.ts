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
  ['all: the top classes', 0, [1, 5], []],
  ['a top class: its children', 1, [1, 2, 5], [1, 2]],
  ['a class below: its way up, its siblings, its children', 2, [1, 2, 4, 5], [1, 2, 4]],
  ['the lowest: its way up', 4, [1, 2, 4, 5], [1, 2, 4]],
  ['an unknown class: as all', 9, [1, 5], []],
])('%s', (_, selected, drawn, active) => {
  const open = visibleClasses(rows, selected)
  expect(open.visible.map((row) => row.id)).toEqual(drawn)
  expect(open.active.map((row) => row.id)).toEqual(active)
})

test('a server may leave out a 0 and the way to a class', () => {
  const told = [{ id: 1 }, { id: 2, parent_id: 1 }, { id: 3 }] as ClassRow[]
  expect(visibleClasses(told, 1).visible.map((row) => row.id)).toEqual([1, 2, 3])
})
