import { h } from 'vue'
import type { ScreenLoader } from '@/framework'
import { chartBoards } from './chartBoards'

/** A board with a chart as a component of its own. */
export const chartBoard =
  (id: string): ScreenLoader =>
  async () => {
    const { default: ChartReport } = await import('./ChartReport.vue')
    return { default: () => h(ChartReport, { board: chartBoards[id] }) }
  }
