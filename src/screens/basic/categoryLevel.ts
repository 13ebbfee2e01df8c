import { S2I } from '@/core/comDriver'

/**
 * One level of the category tree: the subcategories of the category `parentid`. `parentpath` lists the ids from the
 * topmost category down to `parentid`, separated by commas.
 */
export interface CategoryLevel {
  parentid: number
  parentpath: string
}

/** Returns the next higher level of the category tree. At the top of the tree, `parentid` is 0. */
export function parentLevel(currentParentPath: string): CategoryLevel {
  const newParentIds = currentParentPath.split(',').slice(0, -1)
  return { parentid: S2I(newParentIds.at(-1)), parentpath: newParentIds.join(',') }
}
