import { S2I } from '@/core/comDriver'

/** A class as sent by the server. Top classes have the `parent_id` 0. */
interface ClassRow {
  id: number
  name: string
  parent_id: number
}

export interface ClassNode {
  id: number
  value: number
  label: string
  children: ClassNode[] | null
}

/**
 * The direct subclasses of a class. Classes that are also above it are left out, as faulty data would otherwise cause
 * an endless loop.
 */
const childrenOf = <Row extends { id: number; parent_id: number }>(
  rows: Row[],
  id: number,
  above: number[],
) => rows.filter((row) => S2I(row.parent_id) === S2I(id) && ![id, ...above].includes(row.id))

/**
 * Sorts classes so that each is followed by its subclasses. Classes that cannot be reached from the top are left out.
 */
export function sortAssign<Row extends { id: number; parent_id: number }>(
  assigns: Row[],
  result: Row[] = [],
  parent_id = 0,
  above: number[] = [],
): Row[] {
  for (const row of childrenOf(assigns, parent_id, above)) {
    result.push(row)
    sortAssign(assigns, result, row.id, [parent_id, ...above])
  }
  return result
}

const createNodes = (data: ClassRow[], parentid: number, above: number[] = []): ClassNode[] =>
  childrenOf(data, parentid, above).map(({ id, name }) => {
    const children = createNodes(data, id, [parentid, ...above])
    return { id, value: id, label: name, children: children.length ? children : null }
  })

/**
 * The tree of classes below `parentid`. The whole tree gets the root "全部" unless `createRoot` is false. Returns null
 * for a class without subclasses.
 */
export function createTreeData(
  data: ClassRow[],
  parentid = 0,
  createRoot = true,
): ClassNode[] | null {
  const children = createNodes(data, parentid)
  if (parentid !== 0) return children.length ? children : null
  return createRoot ? [{ id: 0, value: 0, label: '全部', children }] : children
}

export const createCascaderData = (data: ClassRow[], parentid = 0) =>
  createTreeData(data, parentid)?.[0]
