import '@/core/platform/newerFunctions'
import { createApp } from 'vue'
import '@/themes/default/index.css'
import { createActions } from '@/actions'
import { isForCustomers, showPage } from '@/core/appDriver'
import { S2I, S2S, getCookie, getWidth, isApp, urlParam } from '@/core/comDriver'
import { APP_KVS_ZRN_B_W } from '@/core/constants'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { registBackKey } from '@/core/platform/backKey'
import { container } from '@/core/platform/container'
import { loadSecrets } from '@/core/platform/keyStore'
import { checkWenXin } from '@/core/platform/weixinSignIn'
import { startParam } from '@/core/startParam'
import { createData } from '@/data'
import { openPage } from '@/forms'
import { mainView, registerScreens, startHistory, stopStrayTaps } from '@/framework'
import { hideLoading, showAlert, showAsk, showLoading, showTip } from '@/framework/dialogs'
import PageStack from '@/framework/PageStack.vue'
import { offerRenewal } from '@/framework/renewal'

declare global {
  interface Window {
    /** Puts a message with another try in place of a client that cannot start. */
    showStartFailed: (message?: string) => void
  }
}

const firstScreens = {
  'lx-header': () => import('@/kit/LxHeader.vue'),
  'lx-action-list': () => import('@/screens/home/LXActionList.vue'),
  'lx-prefer-coupon-chart': () => import('@/screens/cards/LXPreferCouponChart.vue'),
  'lx-table-ware-half': () => import('@/screens/ordering/goods/LXTableWareHalf.vue'),
}

/** What follows the first page: all other screens, the receipt printer, and what a scanner types into them. */
async function loadFurther() {
  const [screens, posPrinter, { readScanner }] = await Promise.all([
    import('./registry'),
    import('@/bridges/posPrinter'),
    import('@/framework/scanner'),
  ])
  readScanner()
  lxapp.posPrinter = posPrinter
  return screens
}

/** Boots the client, once per page load. */
async function initFun() {
  await loadSecrets()
  if (await checkWenXin()) return

  const rem = Math.min(getWidth(), 750) / 7.5
  document.documentElement.style.fontSize = `${rem}px`
  createLxApp(rem)

  offerRenewal()
  stopStrayTaps()
  startHistory()
  createApp(PageStack).mount('#main-view')
  setTimeout(() => document.getElementById('screen')?.remove(), 1500)

  // The first page stays for good; it goes only when its code could not be loaded.
  await showPage({ ...startParam(), page: 'main' })
  window.showStartFailed()
}

function createLxApp(rem: number) {
  const start = urlParam()
  Object.assign(lxapp, {
    event: new Event(),
    isLogin: false,
    account: S2S(getCookie('name')),
    debug: S2I(start.debug),
    app_id: S2I(start.app_id) || S2I(getCookie('last_app_id')) || APP_KVS_ZRN_B_W,
    tenant_app_id: S2I(start.tenant_app_id),
    tenant_app_no: start.tenant_app_no,
    invite_no: start.inviteno,
    default_page: start.page === 'main' ? '' : S2S(start.page),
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
  // Customers look at the goods without a sign-in.
  lxapp.must_login = !isForCustomers()
  createActions()
  createData()
  registerScreens(firstScreens, loadFurther)
  if (isApp()) registBackKey()
  window.lxapp = lxapp
}

const start = () =>
  initFun().catch((error: unknown) => {
    console.error(error)
    window.showStartFailed()
  })

/** How long a page opened for the container waits for it. */
const CONTAINER_READY = 10_000

if (urlParam().isapp) {
  const missing = () => window.showStartFailed('请从应用内打开！')
  const timer = setTimeout(missing, CONTAINER_READY)
  container.ready(() => {
    clearTimeout(timer)
    void start()
  })
} else void start()
