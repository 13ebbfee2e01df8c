import { nextTick } from 'vue'
import { ask, checkLogin, showPage, signedIn } from '@/core/appDriver'
import { S2S, getCookie } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import {
  ACTION_FAST_SEARCH,
  ACTION_WARE_LIST,
  EVENT_BALANCE_CHANGE,
  EVENT_BILL_CHANGE,
  EVENT_CHECK_USER,
  EVENT_CHECK_USER_AFTER,
  EVENT_LOGIN,
  EVENT_LOGOUT,
  EVENT_REFRESH_MAIN,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { startParam } from '@/core/startParam'
import { runAction } from '@/actions'
import { bandWeiXin } from '@/server'
import type { CheckUserResult } from '@/server/contract'
import { askUser, enter, signedInAs } from '@/data'
import {
  PAGE_FAILED,
  ParentForm,
  leavePages,
  loadScreens,
  type Screen,
  type ScreenPart,
} from '@/framework'
import { nameIn } from '../login/nameIn'
import { loadPages } from '../pages'
import MainPage from './MainPage.vue'
import { tabs } from './tabs'

const SALE_TAB = 2
const REPORT_TAB = 3

/** The first page: five tabs over everything else, and the hub of the sign-in state. */
export class AppForm extends ParentForm {
  useComponent = true
  components = tabs
  currentContent = 0
  /** The components of each tab, there from the first time it is shown. */
  parts: ScreenPart[][] = []
  /** What could not be loaded; the page offers another try. */
  failed: { message: string; retry: () => unknown } | null = null
  /** The tabs loaded since the marks were last cleared. */
  load_states: number[] = []
  /** Whose pages are open. */
  _owner = ''
  _tabScreens: Screen[] = []
  /** Tells those who wait that the check knows who is signed in. */
  _tellUser = () => {}

  getDefaultParam() {
    return { ...super.getDefaultParam(), auto_load: false }
  }

  async loadContent() {
    await this.loadTab(this.currentContent)
    return MainPage
  }

  /** The bar of a tab stands before its content has come. */
  async loadTab(tab: number) {
    const { components } = this.components[tab]
    this.parts[tab] ??= await loadScreens(components.slice(0, 1))
    if (this.parts[tab].length < components.length) this.parts[tab] = await loadScreens(components)
  }

  async loadDefault() {
    await super.loadDefault()
    lxapp.wxmnAutoLogin = () => this.wxmnAutoLogin()
    await this.checkUser()
  }

  /** The tab that is shown. */
  getComponentRoot() {
    return this._tabScreens[this.currentContent]
  }

  /** A tab's page has been drawn. */
  addTab(index: number, screen: Screen) {
    this._tabScreens[index] = screen
  }

  async tabChange() {
    const tab = this.currentContent
    try {
      await this.loadTab(tab)
      this.failed = null
    } catch {
      this.failed = { message: PAGE_FAILED, retry: () => this.tabChange() }
      return
    }
    await nextTick()
    if (tab === this.currentContent) await this.loadData()
  }

  async loadComponentData(componentID?: string) {
    const tab = this.currentContent
    await super.loadComponentData(componentID)
    if (this.load_states.includes(tab)) return
    for (const { hooks } of this.screens(this._tabScreens[tab])) hooks.clear?.()
    this.load_states.push(tab)
  }

  checkUser() {
    const told = new Promise<void>((resolve) => (this._tellUser = resolve))
    // Pages can be opened from now on: their table comes along, and a tap waits for both.
    const known = told
      .then(loadPages)
      .catch(console.error)
      .then(() => {
        if (lxapp.userKnown === known) lxapp.userKnown = undefined
      })
    lxapp.userKnown = known
    return this._checkUser(this._tellUser)
  }

  async _checkUser(tellUser: () => void) {
    try {
      await this.load(async () => {
        const reply = await askUser()
        if (getCookie('token') && !reply?.tenant_operator?.id) throw new Error(UNREADABLE)
        this.failed = null
        await lxapp.event.run(EVENT_CHECK_USER, reply ?? {})
      })
    } catch (error) {
      const { message } = error as Error
      if (message) this.failed = { message, retry: () => this.checkUser() }
      // The other try is offered on this page; who is on one above it reads what went wrong there.
      if (lxapp.view.main.pages.length > 1) this.showError(message)
    } finally {
      tellUser()
      this.openStartPage()
    }
  }

  /** Opens the page that the start address asks for, once, when somebody is there to see it. */
  openStartPage() {
    const page = lxapp.default_page
    if (!page || (!lxapp.isLogin && page !== 'login' && page !== 'regist')) return
    lxapp.default_page = ''
    const param = startParam()
    void showPage({ ...param, page, dyncMode: !!param.dync })
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    switch (eventID) {
      case EVENT_LOGIN:
        this.leavePagesOfOthers()
        void this.checkUser()
        this.resetTabs()
        break
      case EVENT_CHECK_USER:
        await this.applyUser(param as CheckUserResult)
        break
      case EVENT_REFRESH_MAIN:
      case EVENT_LOGOUT:
        this.resetTabs()
        break
      case EVENT_BILL_CHANGE:
        this.reloadTab(SALE_TAB)
        break
      case EVENT_BALANCE_CHANGE:
        this.reloadTab(REPORT_TAB)
    }
  }

  /** Draws the shown tab anew; the others load again when they are next shown. */
  resetTabs() {
    this.load_states = []
    this.showComponentData()
  }

  reloadTab(tab: number) {
    if (this.currentContent !== tab) return
    this.load_states = []
    void this.loadData()
  }

  async applyUser(user: CheckUserResult) {
    enter(user)
    if (lxapp.isLogin) this.leavePagesOfOthers()
    this._tellUser()
    void bandWeiXin().catch(() => {})

    await this.loadData()
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  }

  /** Another person, or the same in another company, finds none of the pages that were open. */
  leavePagesOfOthers() {
    const owner = signedInAs()
    if (this._owner && this._owner !== owner) leavePages()
    this._owner = owner
  }

  async selectAppClick() {
    if (!(await checkLogin())) return
    const chosen = await ask('selectApp', { apps: lxapp.operator?.tenant_app })
    if (!chosen) return
    this.load_states = []
    void showPage({
      page: 'login',
      autologin: true,
      name: nameIn(lxapp.account, chosen.data),
      password: S2S(getCookie('password')),
    })
  }

  fastClick() {
    void runAction(ACTION_WARE_LIST)
  }

  searchClick() {
    void runAction(ACTION_FAST_SEARCH)
  }

  scanAction() {
    void runAction(ACTION_FAST_SEARCH, { autoScan: true })
  }

  /** Inside the mini program a sign-in is waited for, until its operator has been checked. */
  async wxmnAutoLogin() {
    await signedIn()
  }
}
