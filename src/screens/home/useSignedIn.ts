import { ref } from 'vue'
import { lxapp } from '@/core/lxapp'
import { useComponent } from '@/framework'

/** Sign-in state and company of the user, for the menus of the tab 我的. */
export function useSignedIn(props: { readonly serverMethod?: string }) {
  /** `undefined` until the page's data is loaded or has failed to load. */
  const islogin = ref<boolean>()
  const companyCount = ref(0)
  const company = ref('')
  const showData = () => {
    islogin.value = lxapp.isLogin
    companyCount.value = lxapp.operator?.tenant_app?.length ?? 0
    company.value = lxapp.tenant?.name ?? ''
  }

  const component = useComponent(props, { showData })
  return { ...component, islogin, companyCount, company }
}
