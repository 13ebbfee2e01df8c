import { nextTick } from 'vue'
import { ask, checkLogin, isForCustomers, showPage, signedIn } from '@/core/appDriver'
import { S2S, getCookie } from '@/core/comDriver'
import { UNREADABLE, wordsOf } from '@/core/http'
import {
  ACTION_FAST_SEARCH,
  ACTION_WARE_LIST,
  EVENT_CHECK_USER,
  EVENT_CHECK_USER_AFTER,
  EVENT_LOGIN,
  EVENT_LOGOUT,
  EVENT_REFRESH_MAIN,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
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
import { customerTabs } from './customerTabs'
import MainPage from './MainPage.vue'
import { openStartPage } from './startPage'
import { staffTabs } from './tabs'

interface Failure {
  message: string
  action?: string
  retry: () => unknown
}

/** The first page: the tabs over everything else. It asks who is signed in and opens the page of the start address. */
export class AppForm extends ParentForm {
  useComponent = true
  components = isForCustomers() ? customerTabs : staffTabs
  currentContent = 0
  /** The components of each tab, there from the first time it is shown. */
  parts: ScreenPart[][] = []
  /** Counts those who came and went: each finds tabs of their own. */
  person = 0
  /** What could not be loaded; the page offers another try. */
  failed: Failure | null = null
  /** The same of the user check; it stays until one has succeeded, whatever tab is shown. */
  unknown: Failure | null = null
  /** The tabs whose data is still right. */
  load_states: number[] = []
  /** The tabs whose components have been told to begin. */
  _begun: number[] = []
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
    for (const count of [1, components.length]) {
      if (this.has(tab, count)) continue
      const parts = await loadScreens(components.slice(0, count))
      this.parts[tab] = parts
    }
  }

  /** Whether so many components of a tab have come, or all of them. */
  has(tab: number, count = this.components[tab].components.length) {
    return this.parts[tab]?.length >= count
  }

  async loadDefault() {
    lxapp.wxmnAutoLogin = () => this.wxmnAutoLogin()
    this.beginTab()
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

  /** Tells the components of the shown tab to begin, once, when all have come. */
  beginTab() {
    if (this._begun.includes(this.currentContent) || !this.has(this.currentContent)) return
    this._begun.push(this.currentContent)
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.loadDefault?.()
  }

  async tabChange() {
    const tab = this.currentContent
    this.failed = null
    try {
      await this.loadTab(tab)
    } catch {
      if (tab === this.currentContent)
        this.failed = { message: PAGE_FAILED, retry: () => this.tabChange() }
      return
    }
    await nextTick()
    if (tab !== this.currentContent) return
    this.beginTab()
    if (this.components[tab].autoreload || !this.load_states.includes(tab)) await this.loadData()
  }

  /** What the shown tab does without a sign-in. Goods are open to all once it is known whose they are. */
  get signedOut() {
    const { signedOut } = this.components[this.currentContent]
    return signedOut === 'open' && !lxapp.tenant_app?.id ? 'asks' : signedOut
  }

  /** Loads the shown tab from its beginning; one whose components are still to come loads with them. */
  async loadData() {
    const tab = this.currentContent
    if (!this._begun.includes(tab)) return
    if (this.signedOut === 'asks' && !(await this.mayLoad())) return
    if (tab !== this.currentContent) return
    this.failed = null
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.clear?.()
    if (!this.load_states.includes(tab)) this.load_states.push(tab)
    await super.loadData()
  }

  /** Waits for the user check. Where a sign-in is missing it is asked for, and offered to who leaves it. */
  async mayLoad() {
    if ((await checkLogin(false)) || this.signedOut !== 'asks') return true
    // Another try may find that there is one.
    if (this.unknown) return false
    this.failed = { message: '登录后可查看', action: '点击登录', retry: () => checkLogin() }
    return checkLogin()
  }

  getComponentParam(componentID?: string) {
    const request = super.getComponentParam(componentID)
    const isOpen = lxapp.isLogin || this.signedOut === 'open'
    return isOpen ? request : { ...request, components: {} }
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
        this.unknown = null
        await lxapp.event.run(EVENT_CHECK_USER, reply ?? {})
      })
    } catch (error) {
      const message = wordsOf(error as Error)
      if (message) this.unknown = { message, retry: () => this.checkUser() }
      // The other try is offered on this page; who is on one above it reads what went wrong there.
      if (lxapp.view.main.pages.length > 1) this.showError(message)
    } finally {
      tellUser()
      void openStartPage()
    }
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    switch (eventID) {
      case EVENT_LOGIN:
        this.leavePagesOfOthers()
        void this.checkUser()
        return this.renewTabs()
      case EVENT_LOGOUT:
        await this.renewTabs()
        // What a company shows to everybody goes on.
        if (isForCustomers()) void this.checkUser()
        return
      case EVENT_CHECK_USER:
        return this.applyUser(param as CheckUserResult)
      case EVENT_REFRESH_MAIN:
        this.load_states = []
        return this.showComponentData()
    }
    this.components.forEach(({ reloadOn }, tab) => reloadOn === eventID && this.reloadTab(tab))
  }

  /** Whoever comes or goes finds the tabs as on the first day: nothing that was loaded for the one before is left. */
  async renewTabs() {
    const tab = this.currentContent
    this.parts = Object.assign([], { [tab]: this.parts[tab] })
    this.load_states = []
    this._begun = []
    this.person++
    await nextTick()
    this.beginTab()
    if (this.signedOut !== 'asks') this.showComponentData()
  }

  /** A tab whose data has changed loads now, or when it is next shown. */
  reloadTab(tab: number) {
    this.load_states = this.load_states.filter((loaded) => loaded !== tab)
    if (tab === this.currentContent) void this.loadData()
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
    void showPage({
      page: 'login',
      autologin: true,
      name: nameIn(lxapp.account, chosen.data),
      password: S2S(getCookie('password')),
    })
  }

  /** The customers' search begins among the goods. */
  goodsClick() {
    this.currentContent = 1
    void this.tabChange()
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
