import { ref } from 'vue'
import { SignedOut, SilentStop } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { getParams } from '@/server'

/** Loads the figures of a report. Returns nothing if the user is not signed in or the server sends no figures. */
export async function loadReport<Figures>(reportName: string): Promise<Figures | undefined> {
  if (!lxapp.isLogin) return undefined
  const reports = await getParams([reportName])
  return reports?.[reportName] as Figures
}

export interface Totals {
  quantity: number
  sumto: number
}

export const noTotals: Totals = { quantity: 0, sumto: 0 }

/** The totals of a report, and a function that loads them. If loading fails, the totals become zero. */
export function useBoardTotals(reportName: string) {
  const totals = ref(noTotals)
  async function loadReportData() {
    try {
      totals.value = (await loadReport<Totals>(reportName)) ?? noTotals
    } catch (error) {
      // After a sign-out, the totals may already belong to the next user, so they must stay.
      const mayBelongToNextUser = error instanceof SignedOut || error instanceof SilentStop
      if (!mayBelongToNextUser) totals.value = noTotals
      throw error
    }
  }
  return { totals, loadReportData }
}
