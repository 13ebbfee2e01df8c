import { markRaw } from 'vue'
import { openPage, isCustomerApp } from '@/core/appDriver'
import { S2I, S2S, getCookie, getSystem, isApp, setCookie, urlParam } from '@/core/comDriver'
import { APP_KVS_B_W, APP_KVS_ZRN_B_W, SYSTEM_IOS } from '@/core/constants'
import { SilentStop } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { OTHER_APP_KIND, SEVERAL_APPS } from '@/core/protocol'
import { errorOf, login } from '@/core/request'
import type { OperatorApp } from '@/core/session'
import { DEMO_ACCOUNTS } from '@/core/settings'
import type { SignIn } from '@/server/contract'
import { LoginBaseForm } from './loginBaseForm'
import { companyAccountName } from './companyAccountName'
import LoginPage from './LoginPage.vue'

/** Returns the name under which users know the application. There are two applications for staff. */
const appNameOf = (app_id: number) => (app_id === APP_KVS_ZRN_B_W ? '澜企' : '澜存')

export class AppForm extends LoginBaseForm {
  app_id = lxapp.app_id
  ifDisplay = false
  showSelectApp = !S2I(urlParam().app_id)
  showRegist = false

  content = markRaw(LoginPage)

  /**
   * The demo button appears if the settings contain a demo account and the web app was opened without naming a company.
   */
  get showDemo() {
    return !lxapp.tenant_app_id && !!DEMO_ACCOUNTS[this.app_id]
  }

  get appName() {
    return appNameOf(this.app_id)
  }

  async loadDefault() {
    await super.loadDefault()
    const isIosApp = isApp() && getSystem() === SYSTEM_IOS
    // Only staff can register: they create or join a company. The iPhone app does not offer registration.
    this.showRegist = !isCustomerApp() && !isIosApp
    if (!this.param.autologin) return
    this.name = S2S(this.param.name)
    this.password = S2S(this.param.password)
    void this.loginClick()
  }

  /**
   * Signs in on the server. For a user with several companies, throws a `SilentStop`. Then `signInToCompany` lets the
   * user choose a company and starts a new sign-in.
   */
  async serverLogin(): Promise<SignIn> {
    const response = await login(this.name, this.password, lxapp.tenant_app_id)
    // The user may have left this page and signed in again. Then this response must not replace the newer sign-in.
    const hasNewerSignIn = !this.isOpen && getCookie('token')
    if (hasNewerSignIn) throw new SilentStop()
    const errorCode = S2I(response.error_code)
    if (!errorCode && response.result?.token) return response.result
    if (errorCode === SEVERAL_APPS) {
      // With this error code, `msg` is not a text but the list of the user's companies.
      const companies = response.msg as unknown as OperatorApp[]
      void this.signInToCompany(companies)
      throw new SilentStop()
    }
    const canSwitchApp = errorCode === OTHER_APP_KIND && this.showSelectApp
    const hint = canSwitchApp ? '。请核对应用类型！' : ''
    throw new Error(errorOf(response).message + hint)
  }

  async signInToCompany(companies: OperatorApp[]) {
    const chosen = await openPage('selectApp', { apps: companies })
    if (!chosen) return
    this.name = companyAccountName(this.name, chosen.data)
    void this.loginClick()
  }

  async switchApp() {
    const otherApp = this.app_id === APP_KVS_ZRN_B_W ? APP_KVS_B_W : APP_KVS_ZRN_B_W
    const question = `当前为${this.appName}，是否切换为${appNameOf(otherApp)}`
    if (!(await this.showAsk(question))) return
    this.app_id = otherApp
    lxapp.app_id = otherApp
    setCookie('last_app_id', otherApp)
  }

  demoClick() {
    const demo = DEMO_ACCOUNTS[this.app_id]
    if (demo) {
      this.name = demo.name
      this.password = demo.password
    }
    return this.loginClick()
  }

  leftClick() {
    if (this.mustLogin) this.showTip('请登录！')
    else this.trueClose()
  }
}
