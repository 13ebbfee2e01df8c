import { ref } from 'vue'
import { useComponent } from '@/framework'
import { none, type Totals } from './boards/figures'

/** The figures of a tab. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref(none)
  useComponent<Partial<Totals>>(props, {
    showData: (data) => void (totals.value = { ...none, ...data }),
  })
  return totals
}
