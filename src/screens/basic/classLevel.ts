import { S2I } from '@/core/comDriver'

/** Where a list of classes stands: the class whose children it shows, and the way down to it. */
export interface ClassLevel {
  parentid: number
  parentpath: string
}

/** One level up; above the top classes is 0. */
export function parentLevel({ parentpath }: ClassLevel): ClassLevel {
  const parentIds = parentpath.split(',').slice(0, -1)
  return { parentid: S2I(parentIds.at(-1)), parentpath: parentIds.join(',') }
}
