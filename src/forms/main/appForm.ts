import { markRaw, nextTick } from 'vue'
import {
  openPage,
  checkLogin,
  isCustomerApp,
  cancelWaitingTaps,
  showPage,
  ensureSignedIn,
  waitForUserCheck,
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
import { bandWeiXin, reloadWithWeChatAccount } from '@/server'
import type { CheckUserResult } from '@/server/contract'
import { askUser, enter, forgetCompany, currentAccountKey } from '@/data'
import { ParentForm, leavePages, loadAllPageModules, componentByTag } from '@/framework'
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

/** The index of the goods tab in `customerTabs`. */
const GOODS_TAB = 1

/** Shown on tabs that need a sign-in while nobody is signed in. */
const SIGN_IN_REQUIRED = markRaw<RetryMessage>({
  message: '登录后可查看',
  action: '点击登录',
  retry: () => checkLogin(),
})

/** Makes `waitForUserCheck` wait until the returned function is called. */
function startUserCheck() {
  let resolveCheck = () => {}
  const check = new Promise<void>((resolve) => {
    resolveCheck = resolve
  })
  lxapp.userKnown = check
  const endUserCheck = () => {
    const isLatestCheck = lxapp.userKnown === check
    if (isLatestCheck) lxapp.userKnown = undefined
    resolveCheck()
  }
  return endUserCheck
}

/**
 * The main page with its tabs. It asks the server who is signed in, and then opens the page that the start URL names,
 * if any.
 */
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
  /** Part of the tabs' keys. Changes after a sign-in or sign-out, so that Vue renders all tabs anew. */
  tabsVersion = 0
  /** Why the visible tab could not be loaded, shown with a retry button. */
  loadFailure: RetryMessage | null = null
  /** Why the user check (the request that tells who is signed in) failed. Shown on every tab until a check succeeds. */
  userCheckFailure: RetryMessage | null = null
  /** The user who has opened the current pages, as returned by `currentAccountKey`. */
  _pagesOwner = ''
  /** Lets taps continue that wait for the latest user check. */
  _endUserCheck = () => {}

  getDefaultParam() {
    return { ...super.getDefaultParam(), auto_load: false }
  }

  get visibleTab() {
    return this.components[this.currentContent]
  }

  async loadDefault() {
    lxapp.wxmnAutoLogin = () => this.wxmnAutoLogin()
    lxapp.checkUser = () => this.checkUser()
    this.startTab()
    await this.checkUser()
  }

  getComponentRoot() {
    return this.visibleTab.screen
  }

  /** Calls `loadDefault` of the visible tab's components, but only once after each sign-in or sign-out. */
  startTab() {
    const { visibleTab: tab } = this
    if (tab.started || !tab.drawn) return
    tab.started = true
    for (const { hooks } of this.pageComponents(tab.screen)) hooks.loadDefault?.()
  }

  /** Shows the tab that the user has just selected. If necessary, loads the code of its components first. */
  async tabChange() {
    const { visibleTab: tab } = this
    const isStillVisible = () => tab === this.visibleTab
    this.loadFailure = null
    cancelWaitingTaps()
    const areComponentsLoaded = tab.components.every(({ param }) => componentByTag(param.type))
    try {
      if (!areComponentsLoaded) await loadAllPageModules()
    } catch (error) {
      const message = (error as Error).message || '页面加载失败'
      if (isStillVisible()) this.loadFailure = { message, retry: () => this.tabChange() }
      return
    }
    if (!isStillVisible()) return
    tab.drawn = true
    await nextTick()
    this.startTab()
    if (tab.autoreload || !tab.isUpToDate) await this.loadData()
  }

  /**
   * What the visible tab does while nobody is signed in. An 'open' tab shows a company's goods, so it needs a sign-in
   * if the company is unknown.
   */
  get accessWhenSignedOut() {
    const { signedOutAccess } = this.visibleTab
    const isCompanyKnown = !!lxapp.tenant_app?.id
    if (signedOutAccess === 'open' && !isCompanyKnown) return 'signIn'
    return signedOutAccess
  }

  /**
   * Loads the data of the visible tab, with all lists from their first page. Does nothing before `startTab` was called.
   */
  async loadData(showsErrors?: boolean) {
    const { visibleTab: tab } = this
    if (!tab.started) return
    if (this.accessWhenSignedOut === 'signIn' && !(await this.ensureAccess())) return
    const isStillVisible = tab === this.visibleTab
    if (!isStillVisible) return
    this.loadFailure = null
    for (const { hooks } of this.pageComponents(tab.screen)) hooks.clear?.()
    // Set before the request: if the data changes during the request, `reloadTab` marks the tab as outdated again.
    tab.isUpToDate = true
    await super.loadData(showsErrors)
  }

  /**
   * Returns whether the visible tab may load its data. If the tab needs a sign-in, opens the sign-in page. If the user
   * closes the sign-in page, the tab shows a button that opens it again.
   */
  async ensureAccess() {
    await waitForUserCheck()
    const needsSignIn = !lxapp.isLogin && this.accessWhenSignedOut === 'signIn'
    if (!needsSignIn) return true
    // After a failed user check, the page already shows a button that repeats the check.
    if (this.userCheckFailure) return false
    this.loadFailure = SIGN_IN_REQUIRED
    return checkLogin()
  }

  /** Creates the request for the tab's data. While nobody is signed in, only 'open' tabs request data. */
  getComponentParam(componentID?: string) {
    const request = super.getComponentParam(componentID)
    const hasAccess = lxapp.isLogin || this.accessWhenSignedOut === 'open'
    const emptyRequest = { ...request, components: {} }
    return hasAccess ? request : emptyRequest
  }

  /** Asks the server who is signed in ("user check"). */
  async checkUser() {
    const endUserCheck = startUserCheck()
    // `updateAfterUserCheck` calls `endUserCheck` before the `finally` below does, so that taps wait less.
    this._endUserCheck = endUserCheck
    try {
      await this.load(async () => {
        const user = await askUser()
        const isUserMissing = getCookie('token') && !user.tenant_operator?.id
        if (isUserMissing) throw new Error(UNREADABLE)
        this.userCheckFailure = null
        lxapp.userUnanswered = false
        await lxapp.event.run(EVENT_CHECK_USER, user)
      })
    } catch (error) {
      // If a user is signed in by now, this failure no longer matters.
      if (!lxapp.isLogin) this._applyUserCheckFailure(error as Error)
    } finally {
      endUserCheck()
      void openStartPage()
    }
  }

  _applyUserCheckFailure(error: Error) {
    const message = messageOf(error)
    // An error without a message needs no retry button, e.g. if the user has signed out during the check.
    if (!message) return
    lxapp.userUnanswered = error instanceof NoAnswer
    if (isRefusal(error)) forgetCompany()
    this.userCheckFailure = { message, retry: () => this.checkUser() }
    // If another page hides the main page and its retry button, a toast shows the message.
    if (this.isBelowOtherPage) this.showError(message)
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    switch (eventID) {
      case EVENT_LOGIN:
        return this.restartAfterSignIn()
      case EVENT_LOGOUT:
        return this.resetAfterSignOut()
      case EVENT_CHECK_USER:
        return this.updateAfterUserCheck(param as CheckUserResult)
      case EVENT_REFRESH_MAIN:
        for (const tab of this.components) tab.isUpToDate = false
        return this.showComponentData()
      case EVENT_NEW_DAY:
        // Only tabs with `autoreload` reload: the visible tab now, hidden tabs when they are shown.
        if (this.visibleTab.autoreload) this.reloadTab(this.visibleTab)
        break
    }
    for (const tab of this.components) if (tab.reloadEvent === eventID) this.reloadTab(tab)
  }

  /** After a sign-in, reloads the tabs and closes the pages that another user has opened. */
  restartAfterSignIn() {
    this.closePagesOfOtherUser()
    if (this.loadFailure === SIGN_IN_REQUIRED) this.loadFailure = null
    void this.checkUser()
    return this.resetTabs()
  }

  async resetAfterSignOut() {
    await this.resetTabs()
    // Shows `SIGN_IN_REQUIRED`, because an empty tab would look as if all figures were 0.
    const needsSignIn = this.visibleTab.signedOutAccess === 'signIn'
    if (needsSignIn) this.loadFailure ??= SIGN_IN_REQUIRED
    // Signed-out customers still see the company's goods. For this, the user check loads the company again.
    if (isCustomerApp()) void this.checkUser()
  }

  /** Resets all tabs after a sign-in or sign-out, so that no data of the previous user stays visible. */
  async resetTabs() {
    for (const tab of this.components) {
      tab.started = false
      tab.isUpToDate = false
      // Removes hidden tabs. They are rendered again when they are shown.
      const isHidden = tab !== this.visibleTab
      if (isHidden) tab.drawn = false
    }
    this.tabsVersion++
    await nextTick()
    this.startTab()
    const needsSignIn = this.accessWhenSignedOut === 'signIn'
    if (!needsSignIn) this.showComponentData()
  }

  /**
   * Reloads a tab whose data has changed: at once if the tab is visible, else when it is shown next. A failure shows
   * only the retry button, because a message would look as if the command that changed the data had failed.
   */
  reloadTab(tab: TabState) {
    tab.isUpToDate = false
    if (tab === this.visibleTab) void this.loadData(false)
  }

  /** Updates the client with the server's answer to the user check, which can be that nobody is signed in. */
  async updateAfterUserCheck(user: CheckUserResult) {
    // Sets the user, their company, settings and cart in `lxapp`.
    enter(user)
    // This can reload the client and close new pages. So `runAction` opens no page before `_endUserCheck` runs.
    await reloadWithWeChatAccount()
    if (lxapp.isLogin) {
      this.closePagesOfOtherUser()
      lxapp.operatorService.announceNewDay()
    }
    this._endUserCheck()
    // If linking the WeChat account fails, the next user check tries again. So no message is needed.
    void bandWeiXin().catch(() => {})

    await this.loadData()
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  }

  /** Closes all pages above the main page if another user, or the same user in another company, has signed in. */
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

  /** The search button of the customers' home page: opens the goods tab, which has the search field. */
  showGoodsTab() {
    this.currentContent = GOODS_TAB
    void this.tabChange()
  }

  /** The button on the left of the staff's home page: opens the list of all goods. */
  fastClick() {
    void runAction(ACTION_WARE_LIST)
  }

  searchClick() {
    void runAction(ACTION_FAST_SEARCH)
  }

  scanAction() {
    void runAction(ACTION_FAST_SEARCH, { autoScan: true })
  }

  /** In the WeChat mini program, `checkLogin` calls this and waits while the user signs in. */
  async wxmnAutoLogin() {
    await ensureSignedIn()
  }
}
