import { S2I } from '@/core/comDriver'

/** A category of records, e.g. of goods, as sent by the server. Top categories have the `parent_id` 0. */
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
 * Returns the direct subcategories of a category, except its own ancestors. In faulty data, categories can contain each
 * other, which would make the tree endless.
 */
const childrenOf = <Row extends { id: number; parent_id: number }>(
  rows: Row[],
  id: number,
  ancestorIds: number[],
) => rows.filter((row) => S2I(row.parent_id) === S2I(id) && ![id, ...ancestorIds].includes(row.id))

/** Sorts categories so that each is followed by its subcategories. Categories whose parent is missing are left out. */
export function sortAssign<Row extends { id: number; parent_id: number }>(
  categories: Row[],
  result: Row[] = [],
  parent_id = 0,
): Row[] {
  const addSubcategories = (parentId: number, ancestorIds: number[]) => {
    for (const category of childrenOf(categories, parentId, ancestorIds)) {
      result.push(category)
      addSubcategories(category.id, [parentId, ...ancestorIds])
    }
  }
  addSubcategories(parent_id, [])
  return result
}

const createSubtrees = (
  data: ClassRow[],
  parentid: number,
  ancestorIds: number[] = [],
): ClassNode[] =>
  childrenOf(data, parentid, ancestorIds).map(({ id, name }) => {
    const children = createSubtrees(data, id, [parentid, ...ancestorIds])
    return { id, value: id, label: name, children: children.length ? children : null }
  })

/**
 * Returns the subcategories of `parentid` as a tree, or null if there are none. By default, returns all categories
 * below a root named "全部" (all).
 */
export function createTreeData(
  data: ClassRow[],
  parentid = 0,
  createRoot = true,
): ClassNode[] | null {
  const children = createSubtrees(data, parentid)
  if (parentid !== 0) return children.length ? children : null
  return createRoot ? [{ id: 0, value: 0, label: '全部', children }] : children
}

/** Returns the first node of `createTreeData`: by default the root "全部" (all), which contains all categories. */
export const createCascaderData = (data: ClassRow[], parentid = 0) =>
  createTreeData(data, parentid)?.[0]
