import { ref } from 'vue'
import { useComponent } from '@/framework'
import { noTotals, type Totals } from './boards/figures'

/** The totals that a tab loads from its data source. Missing ones are zero. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref(noTotals)
  useComponent<Partial<Totals>>(props, {
    showData: (data) => void (totals.value = { ...noTotals, ...data }),
  })
  return totals
}
