import '@/core/platform/polyfills'
import { createApp } from 'vue'
import '@/themes/default/index.css'
import { createActions } from '@/actions'
import { isCustomerApp, showPage } from '@/core/appDriver'
import { S2I, S2S, getCookie, getWidth, isApp, urlParam } from '@/core/comDriver'
import { APP_KVS_ZRN_B_W } from '@/core/constants'
import { Event } from '@/core/event'
import { lazyModule } from '@/core/lazyModule'
import { lxapp } from '@/core/lxapp'
import { registerBackKey } from '@/core/platform/backKey'
import { container } from '@/core/platform/container'
import { loadSecrets } from '@/core/platform/keyStore'
import { checkWenXin } from '@/core/platform/weixinSignIn'
import { getStartParams } from '@/core/startParam'
import { createData } from '@/data'
import { openPage } from '@/forms'
import {
  mainView,
  setPageModuleLoader,
  registerComponents,
  closePagesOnBackKey,
  stopStrayTaps,
} from '@/framework'
import { hideLoading, showAlert, showAsk, showLoading, showTip } from '@/framework/dialogs'
import PageStack from '@/framework/PageStack.vue'
import LxHeader from '@/kit/LxHeader.vue'
import LXPreferCouponChart from '@/screens/cards/LXPreferCouponChart.vue'
import LXActionList from '@/screens/home/LXActionList.vue'
import LXTableWareHalf from '@/screens/ordering/goods/LXTableWareHalf.vue'

declare global {
  interface Window {
    /** Shows a message and a retry button. Called if the client cannot start. */
    showStartFailed: (message?: string) => void
  }
}

/** All components that the first page can have, for staff and for customers. */
const firstScreens = {
  'lx-header': LxHeader,
  'lx-action-list': LXActionList,
  'lx-prefer-coupon-chart': LXPreferCouponChart,
  'lx-table-ware-half': LXTableWareHalf,
}

const loadPageModules = lazyModule(() => import('./further'))

/** How long the splash screen stays (ms), if a company has enabled it in `index.html`. */
const SPLASH_TIME = 1500

/** Starts the client and opens the first page. */
async function initFun() {
  await loadSecrets()
  // A URL with the parameter `clear` only deletes the user's WeChat identity and does not start the client.
  const isIdentityDeleted = await checkWenXin()
  if (isIdentityDeleted) return

  const rem = setRootFontSize()
  initLxApp(rem)
  stopStrayTaps()
  closePagesOnBackKey()
  createApp(PageStack).mount('#main-view')
  setTimeout(() => document.getElementById('screen')?.remove(), SPLASH_TIME)

  void showPage({ ...getStartParams(), page: 'main' })
  // Preload the other pages. A failure is ignored here: opening a page loads them again and reports the error.
  loadPageModules().catch(() => {})
}

/** Makes the screen 7.5 rem wide, so that all sizes in rem grow with it, up to 750 px. Returns one rem in px. */
function setRootFontSize() {
  const screenWidthInRem = 7.5
  const maxScaledWidth = 750
  const rem = Math.min(getWidth(), maxScaledWidth) / screenWidthInRem
  document.documentElement.style.fontSize = `${rem}px`
  return rem
}

function initLxApp(rem: number) {
  const params = urlParam()
  Object.assign(lxapp, {
    event: new Event(),
    isLogin: false,
    account: S2S(getCookie('name')),
    debug: S2I(params.debug),
    app_id: S2I(params.app_id) || S2I(getCookie('last_app_id')) || APP_KVS_ZRN_B_W,
    tenant_app_id: S2I(params.tenant_app_id),
    tenant_app_no: params.tenant_app_no,
    invite_no: params.inviteno,
    default_page: params.page === 'main' ? '' : S2S(params.page),
    rem,
    openPage,
    view: { main: mainView },
    showLoading,
    hideLoading,
    showError: showAlert,
    showTip,
    hideTip() {},
    showAsk,
  })
  // Staff must sign in first. Customers can look at the goods without signing in.
  lxapp.must_login = !isCustomerApp()
  createActions()
  createData()
  registerComponents(firstScreens)
  setPageModuleLoader(loadPageModules)
  if (isApp()) registerBackKey()
  window.lxapp = lxapp
}

const start = () =>
  initFun().catch((error: unknown) => {
    console.error(error)
    window.showStartFailed()
  })

/** How long the client waits for the native app in which it was opened (ms). Then it shows an error. */
const CONTAINER_TIMEOUT = 10_000

if (urlParam().isapp) {
  const showContainerMissing = () => window.showStartFailed('请从应用内打开！')
  const timer = setTimeout(showContainerMissing, CONTAINER_TIMEOUT)
  container.whenReady(() => {
    clearTimeout(timer)
    void start()
  })
} else void start()
