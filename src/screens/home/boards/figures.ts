import { lxapp } from '@/core/lxapp'
import { getParams } from '@/server'

/** One figure that the server keeps under a name; nothing while nobody is signed in. */
export async function figureOf<Figure>(name: string): Promise<Figure | undefined> {
  if (!lxapp.isLogin) return undefined
  return (await getParams([name]))[name] as Figure
}

export interface Totals {
  quantity: number
  sumto: number
}

/** Totals as a board shows them: zero when they cannot be had. */
export const totalsOf = async (name: string): Promise<Totals> =>
  (await figureOf<Totals>(name).catch(() => undefined)) ?? { quantity: 0, sumto: 0 }
