import { markRaw, nextTick } from 'vue'
import {
  openPage,
  checkLogin,
  isCustomerApp,
  cancelWaitingTaps,
  showPage,
  ensureSignedIn,
} from '@/core/appDriver'
import { S2S, getCookie } from '@/core/comDriver'
import { NoAnswer, UNREADABLE, isRefusal, messageOf } from '@/core/http'
import {
  ACTION_FAST_SEARCH,
  ACTION_WARE_LIST,
  EVENT_CHECK_USER,
  EVENT_CHECK_USER_AFTER,
  EVENT_LOGIN,
  EVENT_LOGOUT,
  EVENT_NEW_DAY,
  EVENT_REFRESH_MAIN,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { runAction } from '@/actions'
import { bandWeiXin, reopenForWeChatAccount } from '@/server'
import type { CheckUserResult } from '@/server/contract'
import { askUser, enter, forgetCompany, currentAccountKey } from '@/data'
import { ParentForm, leavePages, loadFurtherPages, componentByTag } from '@/framework'
import { companyAccountName } from '../login/nameIn'
import { customerTabs } from './customerTabs'
import MainPage from './MainPage.vue'
import { openStartPage } from './startPage'
import { staffTabs, type TabState } from './tabs'

interface RetryMessage {
  message: string
  action?: string
  retry: () => unknown
}

/** What a tab that needs a sign-in offers without one. */
const SIGN_IN_REQUIRED = markRaw<RetryMessage>({
  message: '登录后可查看',
  action: '点击登录',
  retry: () => checkLogin(),
})

/** The first page: the tabs over everything else. It asks who is signed in and opens the page of the start address. */
export class AppForm extends ParentForm {
  useComponent = true
  content = markRaw(MainPage)
  components = (isCustomerApp() ? customerTabs : staffTabs).map((tab, index): TabState => ({
    ...tab,
    drawn: !index,
    begun: false,
    loaded: false,
  }))
  currentContent = 0
  /** Counts those who came and went: each finds tabs of their own. */
  person = 0
  /** What could not be loaded; the page offers another try. */
  failed: RetryMessage | null = null
  /** The same of the user check; it stays until one has succeeded, whatever tab is shown. */
  unknown: RetryMessage | null = null
  /** Whose pages are open. */
  _owner = ''
  /** Tells those who wait that the check knows who is signed in. */
  _tellUser = () => {}

  getDefaultParam() {
    return { ...super.getDefaultParam(), auto_load: false }
  }

  /** The tab that is shown. */
  get tab() {
    return this.components[this.currentContent]
  }

  async loadDefault() {
    lxapp.wxmnAutoLogin = () => this.wxmnAutoLogin()
    lxapp.checkUser = () => this.checkUser()
    this.beginTab()
    await this.checkUser()
  }

  getComponentRoot() {
    return this.tab.screen
  }

  /** Tells the components of the shown tab to begin, once. */
  beginTab() {
    const { tab } = this
    if (tab.begun || !tab.drawn) return
    tab.begun = true
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.loadDefault?.()
  }

  async tabChange() {
    const { tab } = this
    this.failed = null
    cancelWaitingTaps()
    try {
      if (!tab.components.every(({ param }) => componentByTag(param.type))) await loadFurtherPages()
    } catch (error) {
      const message = (error as Error).message || '页面加载失败'
      if (tab === this.tab) this.failed = { message, retry: () => this.tabChange() }
      return
    }
    if (tab !== this.tab) return
    tab.drawn = true
    await nextTick()
    this.beginTab()
    if (tab.autoreload || !tab.loaded) await this.loadData()
  }

  /** What the shown tab does without a sign-in. Goods are open to all once it is known whose they are. */
  get signedOut() {
    const { signedOut } = this.tab
    return signedOut === 'open' && !lxapp.tenant_app?.id ? 'asks' : signedOut
  }

  /** Loads the shown tab from its beginning; one that is still to come loads then. */
  async loadData(showsErrors?: boolean) {
    const { tab } = this
    if (!tab.begun) return
    if (this.signedOut === 'asks' && !(await this.mayLoad())) return
    if (tab !== this.tab) return
    this.failed = null
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.clear?.()
    tab.loaded = true
    await super.loadData(showsErrors)
  }

  /** Waits for the user check. Where a sign-in is missing it is asked for, and offered to who leaves it. */
  async mayLoad() {
    if ((await checkLogin(false)) || this.signedOut !== 'asks') return true
    // Another try may find that there is one.
    if (this.unknown) return false
    this.failed = SIGN_IN_REQUIRED
    return checkLogin()
  }

  getComponentParam(componentID?: string) {
    const request = super.getComponentParam(componentID)
    const hasAccess = lxapp.isLogin || this.signedOut === 'open'
    return hasAccess ? request : { ...request, components: {} }
  }

  checkUser() {
    const userKnown = new Promise<void>((resolve) => (this._tellUser = resolve)).then(() => {
      if (lxapp.userKnown === userKnown) lxapp.userKnown = undefined
    })
    lxapp.userKnown = userKnown
    return this._checkUser(this._tellUser)
  }

  async _checkUser(markUserKnown: () => void) {
    try {
      await this.load(async () => {
        const response = await askUser()
        if (getCookie('token') && !response.tenant_operator?.id) throw new Error(UNREADABLE)
        this.unknown = null
        lxapp.userUnanswered = false
        await lxapp.event.run(EVENT_CHECK_USER, response)
      })
    } catch (error) {
      // A newer check may have told who is there.
      const message = lxapp.isLogin ? '' : messageOf(error as Error)
      if (message) {
        lxapp.userUnanswered = error instanceof NoAnswer
        if (isRefusal(error)) forgetCompany()
        this.unknown = { message, retry: () => this.checkUser() }
      }
      // The other try is offered on this page; who is on one above it reads what went wrong there.
      if (lxapp.view.main.pages.length > 1) this.showError(message)
    } finally {
      markUserKnown()
      void openStartPage()
    }
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    switch (eventID) {
      case EVENT_LOGIN:
        this.leavePagesOfOthers()
        if (this.failed === SIGN_IN_REQUIRED) this.failed = null
        void this.checkUser()
        return this.renewTabs()
      case EVENT_LOGOUT:
        await this.renewTabs()
        // Its figures would read 0, as if nothing was there.
        if (this.tab.signedOut === 'asks') this.failed ??= SIGN_IN_REQUIRED
        // What a company shows to everybody goes on.
        if (isCustomerApp()) void this.checkUser()
        return
      case EVENT_CHECK_USER:
        return this.applyUser(param as CheckUserResult)
      case EVENT_REFRESH_MAIN:
        for (const tab of this.components) tab.loaded = false
        return this.showComponentData()
      case EVENT_NEW_DAY:
        // The others load when they are shown; goods stay where they were left.
        if (this.tab.autoreload) this.reloadTab(this.tab)
    }
    for (const tab of this.components) if (tab.reloadOn === eventID) this.reloadTab(tab)
  }

  /** Whoever comes or goes finds the tabs as on the first day: nothing that was loaded for the one before is left. */
  async renewTabs() {
    for (const tab of this.components) {
      tab.begun = tab.loaded = false
      tab.drawn &&= tab === this.tab
    }
    this.person++
    await nextTick()
    this.beginTab()
    if (this.signedOut !== 'asks') this.showComponentData()
  }

  /**
   * A tab whose data has changed loads now, or when it is next shown. It offers another try where that fails; told over
   * what has changed them, that would be read as a failure of it.
   */
  reloadTab(tab: TabState) {
    tab.loaded = false
    if (tab === this.tab) void this.loadData(false)
  }

  async applyUser(user: CheckUserResult) {
    enter(user)
    // Taps wait with it: what they open would go with the page.
    await reopenForWeChatAccount()
    if (lxapp.isLogin) {
      this.leavePagesOfOthers()
      lxapp.operatorService.tellDay()
    }
    this._tellUser()
    void bandWeiXin().catch(() => {})

    await this.loadData()
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  }

  /** Another person, or the same in another company, finds none of the pages that were open. */
  leavePagesOfOthers() {
    const owner = currentAccountKey()
    if (this._owner && this._owner !== owner) leavePages()
    this._owner = owner
  }

  async selectAppClick() {
    if (!(await checkLogin())) return
    const chosen = await openPage('selectApp', { apps: lxapp.operator?.tenant_app })
    if (!chosen) return
    void showPage({
      page: 'login',
      autologin: true,
      name: companyAccountName(lxapp.account, chosen.data),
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
    await ensureSignedIn()
  }
}
