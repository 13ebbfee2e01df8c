import { markRaw } from 'vue'
import { waitUntilSignedIn, currentUserKey } from '@/core/awaitResult'
import { EVENT_CHECK_USER_AFTER, EVENT_LOGOUT } from '@/core/constants'
import { getComponentParam } from '@/core/appDriver'
import { NoAnswer, SignedOut, messageOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { Operator } from '@/core/session'
import { getPageData } from '@/server'
import type { PageDataReply, PageDataRequest } from '@/server/contract'
import { Arrivals, type Arrival } from './arrivals'
import { BaseForm } from './baseForm'
import {
  PLEASE_WAIT,
  dropQuestion,
  hideLoading,
  showAlert,
  showAsk,
  showError,
  showInput,
  showLoading,
  showTip,
} from './dialogs'
import { LostCommands, PAGE_CLOSED } from './lostResponses/lostCommands'
import { isCovered } from './pageStack'
import type { ScanReceiver } from './scanner'
import { screensUnder, type FormEventParam, type PageDataEntry, type Screen } from './screen'

const REJECTED_WHILE_FINISHING = '正在提交'

/** A form whose screen is made of components: loads their data, passes their events, shows their dialogs. */
export class Form extends BaseForm {
  operator: Operator | undefined = lxapp.operator
  useComponent = false
  _screens = markRaw(new Set<Screen>())
  /** What each component was asked for last: an answer to anything before comes too late. */
  _lastRequests = markRaw(new Map<string, PageDataEntry>())
  /** What is on its way into the page. */
  arrivals = new Arrivals()
  /** There once the page takes what is scanned. */
  scanReceiver?: ScanReceiver
  /** A command is about to close the page: nothing new is taken in. */
  finishing = false
  _isCommandRunning = false
  /** What the operator reads meanwhile. */
  _loadingMessage = ''
  _loadingCount = 0
  /** The components whose data could not be had; their page offers another try. */
  unloaded = new Set<string>()
  _lostCommands = markRaw(new LostCommands(this))
  findEarlierResult = this._lostCommands.findEarlierResult.bind(this._lostCommands)
  sendOnce = this._lostCommands.sendOnce.bind(this._lostCommands)

  addScreen(screen: Screen) {
    this._screens.add(screen)
  }

  removeScreen(screen: Screen) {
    this._screens.delete(screen)
  }

  /** What its header calls the page, where it has one. */
  get title() {
    return ''
  }

  /** The part of the page that loads and shows data; the whole page when there is none. */
  getComponentRoot(): Screen | undefined {
    return undefined
  }

  /** The screen components under `root`, or all of the page, in page order. */
  screens(root?: Screen) {
    return screensUnder(this._screens, root)
  }

  async loadDefault() {
    await super.loadDefault()
    for (const { hooks } of this.screens(this.getComponentRoot())) hooks.loadDefault?.()
  }

  async loadData(showsErrors?: boolean) {
    await super.loadData()
    if (this.useComponent) await this.loadComponentData(undefined, showsErrors)
  }

  /**
   * Loads and shows the data of all sourced components in one request, or of the one named. What nobody has asked for
   * fails without a word.
   */
  async loadComponentData(componentID?: string, showsErrors?: boolean) {
    const root = this.getComponentRoot()
    const request = this.getComponentParam(componentID)
    const response = await this.getComponentData(request, showsErrors)
    this.showComponentData(response, root, request)
  }

  getComponentParam(componentID?: string): PageDataRequest {
    const components: PageDataRequest['components'] = {}
    for (const { componentID: id, serverMethod, hooks } of this.screens(this.getComponentRoot())) {
      if (!serverMethod || (componentID && id !== componentID)) continue
      const entry = { servermethod: serverMethod }
      components[id] = hooks.getUserParam?.(entry) ?? entry
      this._lastRequests.set(id, components[id])
    }
    return getComponentParam({ pageid: 0, components })
  }

  async getComponentData(
    request: PageDataRequest,
    showsErrors = true,
  ): Promise<PageDataReply | undefined> {
    if (!Object.keys(request.components).length) return undefined
    // Over another page it would be read as a failure of that. This one offers another try when it is seen.
    const wasCovered = this.covered
    return this.read(
      () => getPageData(request),
      '',
      () => showsErrors && this.isOpen && !wasCovered && !this.covered,
    )
  }

  /** Components without a data source hear of every load; those with one only when they were asked for. */
  showComponentData(
    response?: PageDataReply,
    root = this.getComponentRoot(),
    request?: PageDataRequest,
  ) {
    for (const { componentID, serverMethod, hooks } of this.screens(root)) {
      const result = response?.components?.[componentID]
      const entry = request?.components[componentID]
      if (!serverMethod) hooks.showData?.()
      if (!entry || entry !== this._lastRequests.get(componentID)) continue
      this.unloaded.delete(componentID)
      if (result) hooks.showData?.(result.data ?? undefined, entry)
      else if (hooks.loadFailed) hooks.loadFailed(entry)
      else this.unloaded.add(componentID)
    }
  }

  /** Passes a form event to all components; the list of their answers in page order. */
  sendEvent(name: string, param: FormEventParam = {}): unknown[] {
    return this.screens().flatMap(({ hooks }) => {
      const response = hooks.receiveEvent?.(name, param)
      return response ? [response.data] : []
    })
  }

  /**
   * Runs one writing command at a time; a tap that comes while it runs only shows that, as other messages may have
   * come since. A command that closed the page leaves it locked.
   */
  async command(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    if (this._isCommandRunning) {
      if (this._loadingCount) this.showLoading(this._loadingMessage)
      return
    }
    this._isCommandRunning = true
    this._loadingMessage = loading
    try {
      await run()
    } finally {
      this._isCommandRunning = !this.isOpen
      this.afterCommand()
    }
  }

  get busy() {
    return this._isCommandRunning
  }

  /** Runs something under the form's loading toast, which ends with the last of them or with the form. */
  async load<Result>(run: () => Promise<Result>, message?: string): Promise<Result> {
    this._loadingCount++
    this.showLoading(message)
    try {
      return await run()
    } finally {
      if (!--this._loadingCount) this.hideLoading()
    }
  }

  /** Reads something under the loading toast. A failure is told, but not once the page was left. */
  async read<Result>(
    run: () => Promise<Result>,
    message?: string,
    showsError = () => this.isOpen,
  ): Promise<Result | undefined> {
    try {
      return await this.load(run, message)
    } catch (error) {
      if (showsError()) this.showError(messageOf(error as Error))
    }
  }

  /** A command that talks to the server: under a loading toast, its failure told in words. */
  submit(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    const userKey = currentUserKey()
    return this.command(async () => {
      try {
        await this.load(run, loading)
      } catch (error) {
        // Who has left the page and signed out reads it when they are back; that the sign-in has expired at once.
        if (!this.isOpen && !(error instanceof SignedOut)) await waitUntilSignedIn(userKey)
        this.showFailure(error as Error)
      }
    }, loading)
  }

  /**
   * Tells why a command has failed. Where its page was left that is told with its name, and stays until it was read:
   * what was typed there is gone, and nobody would see that it was not saved.
   */
  showFailure(error: Error) {
    if (this.isOpen || !this.title) return this.showError(messageOf(error))
    const message = error instanceof SignedOut ? '登录已失效，请重新登录！' : messageOf(error)
    if (error instanceof NoAnswer)
      void showAlert(`${this.title}提交后没有收到答复，可能已成功，请先查看！`)
    else if (message) void showAlert(`${this.title}提交失败：${message}`)
  }

  /**
   * Looks something up that belongs into the page, and takes it in; `take` answers in words why that can't be
   * done. Until it has arrived `LxArrivals` shows it, and what could not be had.
   */
  expect<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => string | void | Promise<string | void>,
    timeout?: number,
  ) {
    return this.arrivals.expect(
      name,
      find,
      (found) => (this.isOpen ? accept(found) : undefined),
      timeout,
    )
  }

  /** Nobody sees what comes into the page. */
  get covered() {
    return isCovered(this)
  }

  /**
   * Looks up a scanned code. One that comes while the page is about to close is told as not taken, and so is one that
   * comes while another page lies over it: who scans there may be choosing the same goods.
   */
  scan<Found>(
    code: string,
    find: () => Promise<Found>,
    accept: (found: Found) => string | void | Promise<string | void>,
  ) {
    const findUnlessLeaving = async () => {
      if (this.finishing) throw new Error(REJECTED_WHILE_FINISHING)
      if (this.covered) throw new Error('扫码时打开了其他页面')
      return find()
    }
    return this.expect(`条码 ${code}`, findUnlessLeaving, accept)
  }

  /**
   * A command that closes the page. It waits for all that is on its way, and stops where some of it could not
   * be had: the operator fetches that again or drops it.
   */
  finish(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    return this.submit(async () => {
      this.finishing = true
      const { failed: failedBefore } = this.arrivals
      try {
        await this.arrivals.waitForAll()
        // What is scanned from now on does not stop it, but the next one.
        const blocksFinish = (arrival: Arrival) =>
          arrival.fault !== REJECTED_WHILE_FINISHING || failedBefore.includes(arrival)
        const { length: blocking } = this.arrivals.list.filter(blocksFinish)
        if (blocking) this.showTip(`${blocking}项未加入，请重试或忽略！`)
        else if (this.isOpen) await run()
        // Who has left while it waited has given it up.
        else throw new Error(PAGE_CLOSED)
      } finally {
        this.finishing = !this.isOpen
      }
    }, loading)
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    if (eventID === EVENT_CHECK_USER_AFTER || eventID === EVENT_LOGOUT)
      this.operator = lxapp.operator
    // The sign-in page that comes up does not wait for this one; a tap here shows again that it does.
    if (eventID === EVENT_LOGOUT) this.hideLoading()
  }

  /** What the page was asking goes with it. */
  leave() {
    super.leave()
    dropQuestion()
  }

  _cleanUp() {
    for (const { hooks } of this.screens()) hooks.closeForm?.()
    this.hideLoading()
    super._cleanUp()
  }

  showLoading(message?: string) {
    if (this.isOpen) showLoading(message, this.formID)
  }
  hideLoading() {
    hideLoading(this.formID)
  }
  showTip(message: string, seconds?: number, onClose?: () => void) {
    showTip(message, seconds, onClose)
  }
  showError(message: string) {
    showError(message)
  }
  showAsk(message: string) {
    return showAsk(message)
  }
  /** Asks in the middle of a command, whose loading toast makes way for that. */
  async askDuringCommand(message: string) {
    this.hideLoading()
    const isConfirmed = await this.showAsk(message)
    if (isConfirmed) this.showLoading(PLEASE_WAIT)
    return isConfirmed
  }
  /** Whether a command may replace what was written meanwhile. Who has left can't be asked, and hears why it has failed. */
  confirmOverwrite(reason: string) {
    if (!this.isOpen) throw new Error(`${reason}！`)
    return this.askDuringCommand(`${reason}，是否覆盖？`)
  }
  showInput(text: string) {
    return showInput(text)
  }
}
