import { ref } from 'vue'
import { EVENT_LOGIN, EVENT_LOGOUT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { useAppEvent, useComponent } from '@/framework'

/** A menu that knows whether somebody is signed in. */
export function useSignedIn(props: { readonly serverMethod?: string }) {
  const islogin = ref(false)
  const apps = ref(0)
  const showData = () => {
    islogin.value = lxapp.isLogin
    apps.value = lxapp.operator?.tenant_app?.length ?? 0
  }

  const screen = useComponent(props, { showData })
  useAppEvent(showData, EVENT_LOGIN, EVENT_LOGOUT)
  return { ...screen, islogin, apps }
}
