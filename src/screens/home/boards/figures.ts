import { ref } from 'vue'
import { messageOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { getParams } from '@/server'

/** Loads a named figure from the server. Without a sign-in, nothing is requested. */
export async function loadFigures<Figure>(name: string): Promise<Figure | undefined> {
  if (!lxapp.isLogin) return undefined
  // The server omits zeros, so the response can be empty.
  return (await getParams([name]))?.[name] as Figure
}

export interface Totals {
  quantity: number
  sumto: number
}

export const noTotals: Totals = { quantity: 0, sumto: 0 }

/** The totals of a report. If loading fails, they become zero and `loadReportData` returns the error message. */
export function useBoardTotals(name: string) {
  const totals = ref(noTotals)
  async function loadReportData() {
    try {
      totals.value = (await loadFigures<Totals>(name)) ?? noTotals
    } catch (error) {
      // An error without a message means that the user who sent the request is no longer signed in. It must not reset
      // the totals of the current user.
      if ((error as Error).message) totals.value = noTotals
      return messageOf(error as Error)
    }
  }
  return { totals, loadReportData }
}
