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

export class AppForm extends LoginBaseForm {
  app_id = lxapp.app_id
  ifDisplay = false
  showSelectApp = !S2I(urlParam().app_id)
  showRegist = false

  content = markRaw(LoginPage)

  /** The demo sign-in needs a demo account in the settings, and an address that names no company. */
  get showDemo() {
    return !lxapp.tenant_app_id && !!DEMO_ACCOUNTS[this.app_id]
  }

  get appName() {
    return this.app_id === APP_KVS_ZRN_B_W ? '澜企' : '澜存'
  }

  async loadDefault() {
    await super.loadDefault()
    // Registration creates or joins a company. Customers need neither.
    this.showRegist = !isCustomerApp() && !(isApp() && getSystem() === SYSTEM_IOS)
    if (!this.param.autologin) return
    this.name = S2S(this.param.name)
    this.password = S2S(this.param.password)
    void this.loginClick()
  }

  async serverLogin(): Promise<SignIn> {
    const response = await login(this.name, this.password, lxapp.tenant_app_id)
    // The user has left this page and is signed in: keep that sign-in.
    if (!this.isOpen && getCookie('token')) throw new SilentStop()
    const code = S2I(response.error_code)
    if (code === SEVERAL_APPS) {
      void this.chooseApp(response.msg as unknown as OperatorApp[])
      throw new SilentStop()
    }
    if (code || !response.result?.token) {
      const hint = code === OTHER_APP_KIND && this.showSelectApp ? '。请核对应用类型！' : ''
      throw new Error(errorOf(response).message + hint)
    }
    return response.result
  }

  async chooseApp(apps: OperatorApp[]) {
    const chosen = await openPage('selectApp', { apps })
    if (!chosen) return
    this.name = companyAccountName(this.name, chosen.data)
    void this.loginClick()
  }

  async switchApp() {
    const otherName = this.app_id === APP_KVS_ZRN_B_W ? '澜存' : '澜企'
    if (!(await this.showAsk(`当前为${this.appName}，是否切换为${otherName}`))) return
    this.app_id = lxapp.app_id = this.app_id === APP_KVS_ZRN_B_W ? APP_KVS_B_W : APP_KVS_ZRN_B_W
    setCookie('last_app_id', this.app_id)
  }

  demoClick() {
    const demo = DEMO_ACCOUNTS[this.app_id]
    if (demo) Object.assign(this, demo)
    return this.loginClick()
  }

  leftClick() {
    if (this.mustLogin) this.showTip('请登录！')
    else this.trueClose()
  }
}
