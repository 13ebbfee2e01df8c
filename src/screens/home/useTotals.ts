import { ref } from 'vue'
import { checkLogin } from '@/core/appDriver'
import { EVENT_LOGIN, EVENT_LOGOUT } from '@/core/constants'
import { useAppEvent, useComponent } from '@/framework'
import { none, type Totals } from './boards/figures'

/** The figures of a tab, for a signed-in operator; anybody else is asked to sign in. */
export function useTotals(props: { readonly serverMethod?: string }) {
  const totals = ref<Partial<Totals>>(none)
  useComponent<Partial<Totals>>(props, {
    async showData(data) {
      if ((await checkLogin()) && data) totals.value = data
    },
  })
  useAppEvent(() => (totals.value = none), EVENT_LOGIN, EVENT_LOGOUT)
  return totals
}
