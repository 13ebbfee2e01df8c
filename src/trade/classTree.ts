import { S2I } from '@/core/comDriver'

/** A category of goods or partners, as sent by the server. Categories at the top have the `parent_id` 0. */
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
 * Returns the direct subcategories of a category. `above` are the ids of the categories that contain this category.
 * They are left out of the result: in faulty data, A can be a subcategory of B and B a subcategory of A. Without this
 * check, the tree would never end.
 */
const childrenOf = <Row extends { id: number; parent_id: number }>(
  rows: Row[],
  id: number,
  above: number[],
) => rows.filter((row) => S2I(row.parent_id) === S2I(id) && ![id, ...above].includes(row.id))

/**
 * Sorts categories so that each is followed by its subcategories. Categories whose parent is missing are left out. Pass
 * only the first argument: the others are for the recursion.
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
 * Returns the tree of categories below the category `parentid`, or null if there are none. With the default 0, it
 * returns all categories below a root named "全部" (all). If `createRoot` is false, that root is left out.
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

/** The root of the category tree, or the first subcategory of the category `parentid`. */
export const createCascaderData = (data: ClassRow[], parentid = 0) =>
  createTreeData(data, parentid)?.[0]
