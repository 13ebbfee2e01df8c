import { ref } from 'vue'
import { useComponent } from '@/framework'
import { noTotals, type Totals } from './boards/figures'

/** The totals that a tab loads from its server method. The server omits zeros, so a missing total is zero. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref(noTotals)
  useComponent<Partial<Totals>>(props, {
    showData(data) {
      totals.value = { ...noTotals, ...data }
    },
  })
  return totals
}
