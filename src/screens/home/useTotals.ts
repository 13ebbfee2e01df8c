import { ref } from 'vue'
import { useComponent } from '@/framework'
import { none, type Totals } from './boards/figures'

/** The figures of a tab. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref<Partial<Totals>>(none)
  useComponent<Partial<Totals>>(props, {
    showData(data) {
      if (data) totals.value = data
    },
  })
  return totals
}
