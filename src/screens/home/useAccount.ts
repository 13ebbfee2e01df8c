import { ref } from 'vue'
import { lxapp } from '@/core/lxapp'
import { useComponent } from '@/framework'

/**
 * What the menus of the tab 我的 show: whether the user is signed in, the name of the current company, and the number of
 * companies that the user can choose from.
 */
export function useAccount(props: { readonly serverMethod?: string }) {
  /** `undefined` until the form first calls `showData`. */
  const islogin = ref<boolean>()
  const companyCount = ref(0)
  const company = ref('')
  const showAccount = () => {
    islogin.value = lxapp.isLogin
    companyCount.value = lxapp.operator?.tenant_app?.length ?? 0
    company.value = lxapp.tenant?.name ?? ''
  }

  const component = useComponent(props, { showData: showAccount })
  return { ...component, islogin, companyCount, company }
}
