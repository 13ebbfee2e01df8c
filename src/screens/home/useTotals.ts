import { ref } from 'vue'
import { checkLogin } from '@/core/appDriver'
import { useComponent } from '@/framework'
import type { Totals } from './boards/figures'

/** The figures of a tab, for a signed-in operator; anybody else is asked to sign in. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref<Partial<Totals>>({ quantity: 0, sumto: 0 })
  useComponent<Partial<Totals>>(props, {
    async showData(data) {
      if ((await checkLogin()) && data) totals.value = data
    },
  })
  return totals
}
