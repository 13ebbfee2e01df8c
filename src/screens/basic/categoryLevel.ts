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
 * Returns the level above the current one in the category tree. `path` is the `parentpath` of the current level. At the
 * top of the tree, `parentid` is 0.
 */
export function parentLevel(path: string): CategoryLevel {
  const idsAbove = path.split(',').slice(0, -1)
  return { parentid: S2I(idsAbove.at(-1)), parentpath: idsAbove.join(',') }
}
