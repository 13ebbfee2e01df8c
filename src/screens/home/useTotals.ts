import { ref } from 'vue'
import { useComponent } from '@/framework'
import { noTotals, type Totals } from './boards/figures'

/** The totals of a tab, loaded from the data source `serverMethod`. The server may omit totals that are zero. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref(noTotals)
  useComponent<Partial<Totals>>(props, {
    showData(data) {
      totals.value = { ...noTotals, ...data }
    },
  })
  return totals
}
