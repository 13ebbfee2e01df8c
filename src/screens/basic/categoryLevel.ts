import { S2I } from '@/core/comDriver'

/**
 * The position in the tree of classes: `parentid` is the class whose children are listed, `parentpath` the ids from
 * the top down to it.
 */
export interface CategoryLevel {
  parentid: number
  parentpath: string
}

/** The level above. The top level has `parentid` 0. */
export function parentLevel(parentpath: string): CategoryLevel {
  const parentIds = parentpath.split(',').slice(0, -1)
  return { parentid: S2I(parentIds.at(-1)), parentpath: parentIds.join(',') }
}
