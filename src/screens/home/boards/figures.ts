import { ref } from 'vue'
import { messageOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { getParams } from '@/server'

/** One figure that the server keeps under a name; nothing while nobody is signed in. */
export async function loadFigure<Figure>(name: string): Promise<Figure | undefined> {
  if (!lxapp.isLogin) return undefined
  // A server that leaves out what is 0 may answer nothing at all.
  return (await getParams([name]))?.[name] as Figure
}

export interface Totals {
  quantity: number
  sumto: number
}

export const noTotals: Totals = { quantity: 0, sumto: 0 }

/** The totals of a board: zero when they cannot be had, and then `loadReportData` answers why, in words. */
export function useBoardTotals(name: string) {
  const totals = ref(noTotals)
  async function loadReportData() {
    try {
      totals.value = (await loadFigure<Totals>(name)) ?? noTotals
    } catch (error) {
      // An answer that came too late for its operator says nothing about the present one.
      if ((error as Error).message) totals.value = noTotals
      return messageOf(error as Error)
    }
  }
  return { totals, loadReportData }
}
