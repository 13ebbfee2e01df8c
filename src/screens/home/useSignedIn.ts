import { ref } from 'vue'
import { lxapp } from '@/core/lxapp'
import { useComponent } from '@/framework'

/** A menu that knows whether somebody is signed in. */
export function useSignedIn(props: { readonly serverMethod?: string }) {
  /** Unknown until the page's data has come, or has failed to. */
  const islogin = ref<boolean>()
  const apps = ref(0)
  const company = ref('')
  const showData = () => {
    islogin.value = lxapp.isLogin
    apps.value = lxapp.operator?.tenant_app?.length ?? 0
    company.value = lxapp.tenant?.name ?? ''
  }

  const component = useComponent(props, { showData })
  return { ...component, islogin, apps, company }
}
