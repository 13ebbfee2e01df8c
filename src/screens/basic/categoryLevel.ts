import { S2I } from '@/core/comDriver'

/**
 * A level in the tree of categories: the subcategories of the category `parentid`. `parentpath` has the ids of all
 * categories from the top down to this one, separated by commas.
 */
export interface CategoryLevel {
  parentid: number
  parentpath: string
}

/** The level above the one with this `parentpath`. At the top of the tree, `parentid` is 0. */
export function parentLevel(parentpath: string): CategoryLevel {
  const parentIds = parentpath.split(',').slice(0, -1)
  return { parentid: S2I(parentIds.at(-1)), parentpath: parentIds.join(',') }
}
