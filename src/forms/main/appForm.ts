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
import { companyAccountName } from '../login/companyAccountName'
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
    started: false,
    isUpToDate: false,
  }))
  currentContent = 0
  /** Counts those who came and went: each finds tabs of their own. */
  tabsVersion = 0
  /** What could not be loaded; the page offers another try. */
  loadFailure: RetryMessage | null = null
  /** The same of the user check; it stays until one has succeeded, whatever tab is shown. */
  userCheckFailure: RetryMessage | null = null
  /** Whose pages are open. */
  _pagesOwner = ''
  /** Tells those who wait that the check knows who is signed in. */
  _markUserKnown = () => {}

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
    this.startTab()
    await this.checkUser()
  }

  getComponentRoot() {
    return this.tab.screen
  }

  /** Tells the components of the shown tab to begin, once. */
  startTab() {
    const { tab } = this
    if (tab.started || !tab.drawn) return
    tab.started = true
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.loadDefault?.()
  }

  async tabChange() {
    const { tab } = this
    this.loadFailure = null
    cancelWaitingTaps()
    try {
      if (!tab.components.every(({ param }) => componentByTag(param.type))) await loadFurtherPages()
    } catch (error) {
      const message = (error as Error).message || '页面加载失败'
      if (tab === this.tab) this.loadFailure = { message, retry: () => this.tabChange() }
      return
    }
    if (tab !== this.tab) return
    tab.drawn = true
    await nextTick()
    this.startTab()
    if (tab.autoreload || !tab.isUpToDate) await this.loadData()
  }

  /** What the shown tab does without a sign-in. Goods are open to all once it is known whose they are. */
  get signedOutAccess() {
    const { signedOutAccess: signedOut } = this.tab
    return signedOut === 'open' && !lxapp.tenant_app?.id ? 'asks' : signedOut
  }

  /** Loads the shown tab from its beginning; one that is still to come loads then. */
  async loadData(showsErrors?: boolean) {
    const { tab } = this
    if (!tab.started) return
    if (this.signedOutAccess === 'asks' && !(await this.ensureAccess())) return
    if (tab !== this.tab) return
    this.loadFailure = null
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.clear?.()
    tab.isUpToDate = true
    await super.loadData(showsErrors)
  }

  /** Waits for the user check. Where a sign-in is missing it is asked for, and offered to who leaves it. */
  async ensureAccess() {
    if ((await checkLogin(false)) || this.signedOutAccess !== 'asks') return true
    // Another try may find that there is one.
    if (this.userCheckFailure) return false
    this.loadFailure = SIGN_IN_REQUIRED
    return checkLogin()
  }

  getComponentParam(componentID?: string) {
    const request = super.getComponentParam(componentID)
    const hasAccess = lxapp.isLogin || this.signedOutAccess === 'open'
    return hasAccess ? request : { ...request, components: {} }
  }

  checkUser() {
    const userKnown = new Promise<void>((resolve) => (this._markUserKnown = resolve)).then(() => {
      if (lxapp.userKnown === userKnown) lxapp.userKnown = undefined
    })
    lxapp.userKnown = userKnown
    return this._checkUser(this._markUserKnown)
  }

  async _checkUser(markUserKnown: () => void) {
    try {
      await this.load(async () => {
        const response = await askUser()
        if (getCookie('token') && !response.tenant_operator?.id) throw new Error(UNREADABLE)
        this.userCheckFailure = null
        lxapp.userUnanswered = false
        await lxapp.event.run(EVENT_CHECK_USER, response)
      })
    } catch (error) {
      // A newer check may have told who is there.
      const message = lxapp.isLogin ? '' : messageOf(error as Error)
      if (message) {
        lxapp.userUnanswered = error instanceof NoAnswer
        if (isRefusal(error)) forgetCompany()
        this.userCheckFailure = { message, retry: () => this.checkUser() }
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
        this.closePagesOfOtherUser()
        if (this.loadFailure === SIGN_IN_REQUIRED) this.loadFailure = null
        void this.checkUser()
        return this.resetTabs()
      case EVENT_LOGOUT:
        await this.resetTabs()
        // Its figures would read 0, as if nothing was there.
        if (this.tab.signedOutAccess === 'asks') this.loadFailure ??= SIGN_IN_REQUIRED
        // What a company shows to everybody goes on.
        if (isCustomerApp()) void this.checkUser()
        return
      case EVENT_CHECK_USER:
        return this.applyUser(param as CheckUserResult)
      case EVENT_REFRESH_MAIN:
        for (const tab of this.components) tab.isUpToDate = false
        return this.showComponentData()
      case EVENT_NEW_DAY:
        // The others load when they are shown; goods stay where they were left.
        if (this.tab.autoreload) this.reloadTab(this.tab)
    }
    for (const tab of this.components) if (tab.reloadEvent === eventID) this.reloadTab(tab)
  }

  /** Whoever comes or goes finds the tabs as on the first day: nothing that was loaded for the one before is left. */
  async resetTabs() {
    for (const tab of this.components) {
      tab.started = tab.isUpToDate = false
      tab.drawn &&= tab === this.tab
    }
    this.tabsVersion++
    await nextTick()
    this.startTab()
    if (this.signedOutAccess !== 'asks') this.showComponentData()
  }

  /**
   * A tab whose data has changed loads now, or when it is next shown. It offers another try where that fails; told over
   * what has changed them, that would be read as a failure of it.
   */
  reloadTab(tab: TabState) {
    tab.isUpToDate = false
    if (tab === this.tab) void this.loadData(false)
  }

  async applyUser(user: CheckUserResult) {
    enter(user)
    // Taps wait with it: what they open would go with the page.
    await reopenForWeChatAccount()
    if (lxapp.isLogin) {
      this.closePagesOfOtherUser()
      lxapp.operatorService.announceNewDay()
    }
    this._markUserKnown()
    void bandWeiXin().catch(() => {})

    await this.loadData()
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  }

  /** Another person, or the same in another company, finds none of the pages that were open. */
  closePagesOfOtherUser() {
    const owner = currentAccountKey()
    if (this._pagesOwner && this._pagesOwner !== owner) leavePages()
    this._pagesOwner = owner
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
