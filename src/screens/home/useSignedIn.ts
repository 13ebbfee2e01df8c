import { onBeforeUnmount, ref } from 'vue'
import { EVENT_LOGIN, EVENT_LOGOUT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { useComponent } from '@/framework'

/** A menu that knows whether somebody is signed in. */
export function useSignedIn(props: { readonly serverMethod?: string }) {
  const islogin = ref(false)
  const apps = ref(0)
  const showData = () => {
    islogin.value = lxapp.isLogin
    apps.value = lxapp.operator?.tenant_app?.length ?? 0
  }

  const screen = useComponent(props, { showData })
  const { componentID } = screen
  lxapp.event.add(componentID, (event) => {
    if (event === EVENT_LOGIN || event === EVENT_LOGOUT) showData()
  })
  onBeforeUnmount(() => lxapp.event.delete(componentID))
  return { ...screen, islogin, apps }
}
