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

/** Shown on a tab that needs a sign-in while nobody is signed in. */
const SIGN_IN_REQUIRED = markRaw<RetryMessage>({
  message: '登录后可查看',
  action: '点击登录',
  retry: () => checkLogin(),
})

/** The main page with its tabs. It checks who is signed in, and then opens the page that the start address names. */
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
  /** Part of the tabs' keys: Vue renders all tabs anew when it changes, i.e. after a sign-in or sign-out. */
  tabsVersion = 0
  /** Why the visible tab could not be loaded, shown with a retry button. */
  loadFailure: RetryMessage | null = null
  /** Why the user check failed, shown on every tab until a check succeeds. */
  userCheckFailure: RetryMessage | null = null
  /** The user who opened the pages on the stack. */
  _pagesOwner = ''
  /** Releases everything that waits for the user check (`lxapp.userKnown`). */
  _markUserKnown = () => {}

  getDefaultParam() {
    return { ...super.getDefaultParam(), auto_load: false }
  }

  /** The visible tab. */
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

  /** Calls `loadDefault` of the visible tab's components, once after each reset. */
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
    const isLoaded = tab.components.every(({ param }) => componentByTag(param.type))
    try {
      if (!isLoaded) await loadFurtherPages()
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

  /** `signedOutAccess` of the visible tab. Public tabs ask for a sign-in, too, while the company is unknown. */
  get signedOutAccess() {
    const { signedOutAccess } = this.tab
    return signedOutAccess === 'open' && !lxapp.tenant_app?.id ? 'asks' : signedOutAccess
  }

  /** Loads the visible tab from its first page. A tab that has not started yet is skipped: it loads once it has. */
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

  /**
   * Waits for the user check and returns whether the visible tab may load. If a sign-in is missing, its page opens; if that
   * is closed, the tab still has a button for it.
   */
  async ensureAccess() {
    if ((await checkLogin(false)) || this.signedOutAccess !== 'asks') return true
    // The user check failed, so the stored sign-in may still be valid. Its retry button is visible already.
    if (this.userCheckFailure) return false
    this.loadFailure = SIGN_IN_REQUIRED
    return checkLogin()
  }

  getComponentParam(componentID?: string) {
    const request = super.getComponentParam(componentID)
    const hasAccess = lxapp.isLogin || this.signedOutAccess === 'open'
    return hasAccess ? request : { ...request, components: {} }
  }

  /** Asks the server who is signed in. Until that is known, others can wait for the promise `lxapp.userKnown`. */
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
      // A newer user check may have succeeded. Then this failure no longer matters.
      const message = lxapp.isLogin ? '' : messageOf(error as Error)
      if (message) {
        lxapp.userUnanswered = error instanceof NoAnswer
        if (isRefusal(error)) forgetCompany()
        this.userCheckFailure = { message, retry: () => this.checkUser() }
      }
      // The retry button is on this page. If another page covers it, the message has to appear there.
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
        // Without this message, figures of 0 would look like real data.
        if (this.tab.signedOutAccess === 'asks') this.loadFailure ??= SIGN_IN_REQUIRED
        // Public pages stay usable. They need the company, which the user check returns without a sign-in, too.
        if (isCustomerApp()) void this.checkUser()
        return
      case EVENT_CHECK_USER:
        return this.applyUser(param as CheckUserResult)
      case EVENT_REFRESH_MAIN:
        for (const tab of this.components) tab.isUpToDate = false
        return this.showComponentData()
      case EVENT_NEW_DAY:
        // Hidden tabs reload when they are shown. The goods list (no `autoreload`) keeps its scroll position.
        if (this.tab.autoreload) this.reloadTab(this.tab)
    }
    for (const tab of this.components) if (tab.reloadEvent === eventID) this.reloadTab(tab)
  }

  /** Resets all tabs after a sign-in or sign-out, so that no data of the previous user stays visible. */
  async resetTabs() {
    for (const tab of this.components) {
      tab.started = false
      tab.isUpToDate = false
      if (tab !== this.tab) tab.drawn = false
    }
    this.tabsVersion++
    await nextTick()
    this.startTab()
    if (this.signedOutAccess !== 'asks') this.showComponentData()
  }

  /**
   * Reloads a tab whose data has changed: now if it is visible, else when it is shown next. A failure shows only the retry
   * button. An error message would look as if the command that changed the data had failed.
   */
  reloadTab(tab: TabState) {
    tab.isUpToDate = false
    if (tab === this.tab) void this.loadData(false)
  }

  async applyUser(user: CheckUserResult) {
    enter(user)
    // This may reload the whole client. Taps wait until it is done, or the pages they open would be lost.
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

  /** Closes all pages above this one if another user, or the same user in another company, has signed in. */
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

  /** Opens the goods tab: that is where customers search. */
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

  /** In the WeChat mini program, `checkLogin` calls this and waits until the user has signed in. */
  async wxmnAutoLogin() {
    await ensureSignedIn()
  }
}
