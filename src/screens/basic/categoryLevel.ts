import { S2I } from '@/core/comDriver'

/**
 * The subcategories of the category `parentid`, as one level of the category tree. `parentpath` lists the ids from the
 * topmost category down to `parentid`, separated by commas.
 */
export interface CategoryLevel {
  parentid: number
  parentpath: string
}

/**
 * Returns the level above the one with this `parentpath` in the category tree. At the top of the tree, `parentid` is 0.
 */
export function parentLevel(currentParentPath: string): CategoryLevel {
  const newParentIds = currentParentPath.split(',').slice(0, -1)
  return { parentid: S2I(newParentIds.at(-1)), parentpath: newParentIds.join(',') }
}
