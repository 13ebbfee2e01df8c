/**
 * The form of a page that consists of components: loads their data, passes events between them and shows dialogs.
 *
 * Which method for which job:
 * - `read` loads data. Its error is shown, unless the user has left the page.
 * - `submit` sends a command to the server. Only one runs at a time. Its error is shown even after the page was left.
 * - `finish` is a `submit` that closes the page. It first waits for running lookups, e.g. of scanned goods.
 * - `sendOnce`, within `submit` or `finish`, sends a command that must not be carried out twice (see lostCommands.ts).
 * - `expect` looks up something to be added to the page while the user goes on. `scan` does so for a barcode.
 * - `load` only shows the loading toast, and `command` only prevents that two commands run at once.
 */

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
import { screensWithin, type FormEventParam, type PageDataEntry, type Screen } from './screen'

const REJECTED_WHILE_FINISHING = '正在提交'

/** A form whose page consists of components. */
export class Form extends BaseForm {
  operator: Operator | undefined = lxapp.operator
  useComponent = false
  _screens = markRaw(new Set<Screen>())
  /** The latest request entry of each component. Responses to earlier ones are ignored. */
  _lastRequests = markRaw(new Map<string, PageDataEntry>())
  /** Lookups for this page that are running or have failed. */
  arrivals = new Arrivals()
  /** Receives scanned barcodes; undefined if the page does not use any. */
  scanReceiver?: ScanReceiver
  /** Whether a command that closes the page is running. Nothing can be added to the page meanwhile. */
  finishing = false
  _isCommandRunning = false
  /** Text of the loading toast for the running command. */
  _loadingMessage = ''
  _loadingCount = 0
  /** Ids of the components whose data could not be loaded. The page offers a retry for them. */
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

  /** The title in the page's header, if it has one. */
  get title() {
    return ''
  }

  /** Only this component and those inside it load and show data; undefined stands for the whole page. */
  getComponentRoot(): Screen | undefined {
    return undefined
  }

  /** The components of the page in their visible order; with `root`, only that component and those inside it. */
  screens(root?: Screen) {
    return screensWithin(this._screens, root)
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
   * Loads and shows the data of all components that have a `serverMethod`, in one request. With `componentID`, loads
   * only that component. `showsErrors` is false for loads that the user has not asked for.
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
    // While another page covers this one, an error is not shown: the user would take it for an error of the other page.
    // This page offers a retry as soon as it is visible again.
    const wasCovered = this.covered
    return this.read(
      () => getPageData(request),
      '',
      () => showsErrors && this.isOpen && !wasCovered && !this.covered,
    )
  }

  /**
   * Passes loaded data to the components. Those without a `serverMethod` are notified of every load, the others only if
   * they were part of the request.
   */
  showComponentData(
    response?: PageDataReply,
    root = this.getComponentRoot(),
    request?: PageDataRequest,
  ) {
    for (const { componentID, serverMethod, hooks } of this.screens(root)) {
      const result = response?.components?.[componentID]
      const entry = request?.components[componentID]
      if (!serverMethod) hooks.showData?.()
      const isLatestRequest = entry && entry === this._lastRequests.get(componentID)
      if (!isLatestRequest) continue
      this.unloaded.delete(componentID)
      if (result) hooks.showData?.(result.data ?? undefined, entry)
      else if (hooks.loadFailed) hooks.loadFailed(entry)
      else this.unloaded.add(componentID)
    }
  }

  /** Passes a form event to all components. Returns their responses in page order. */
  sendEvent(name: string, param: FormEventParam = {}): unknown[] {
    return this.screens().flatMap(({ hooks }) => {
      const response = hooks.receiveEvent?.(name, param)
      return response ? [response.data] : []
    })
  }

  /**
   * Runs a command, unless one is running already. A second tap then only shows the loading toast again, which another
   * message may have replaced. After a command has closed the page, no other command can start there.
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

  /** Whether a command is running. */
  get busy() {
    return this._isCommandRunning
  }

  /** Runs something with the loading toast of this form, which stays until nothing is running any more. */
  async load<Result>(run: () => Promise<Result>, message?: string): Promise<Result> {
    this._loadingCount++
    this.showLoading(message)
    try {
      return await run()
    } finally {
      if (!--this._loadingCount) this.hideLoading()
    }
  }

  /**
   * Loads something with the loading toast. Returns undefined if that fails. By default, the error is shown only while
   * the page is open.
   */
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

  /** Sends a command to the server with the loading toast, and shows its error. */
  submit(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    const userKey = currentUserKey()
    return this.command(async () => {
      try {
        await this.load(run, loading)
      } catch (error) {
        // If the user has left the page and signed out, the error is shown after the next sign-in. An expired sign-in
        // is reported at once.
        if (!this.isOpen && !(error instanceof SignedOut)) await waitUntilSignedIn(userKey)
        this.showFailure(error as Error)
      }
    }, loading)
  }

  /**
   * Shows why a command has failed. If the page was left, this is a dialog with the page's title that the user has to
   * confirm: what was typed there is lost, and the failure could go unnoticed.
   */
  showFailure(error: Error) {
    if (this.isOpen || !this.title) return this.showError(messageOf(error))
    const message = error instanceof SignedOut ? '登录已失效，请重新登录！' : messageOf(error)
    if (error instanceof NoAnswer)
      void showAlert(`${this.title}提交后没有收到答复，可能已成功，请先查看！`)
    else if (message) void showAlert(`${this.title}提交失败：${message}`)
  }

  /**
   * Looks up something to be added to the page and passes it to `accept`, which returns a message if it cannot be
   * added. `LxArrivals` shows what is still missing and offers a retry after a failure.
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

  /** Whether another page covers this one. */
  get covered() {
    return isCovered(this)
  }

  /**
   * Looks up a scanned barcode, to be added to the page. The scan fails while the page is closing. It also fails while
   * another page covers this one, since the user may be choosing the same goods there.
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
   * Sends a command that closes the page. It first waits for all running lookups. If any has failed, the command is not
   * sent: the user has to retry or dismiss the lookup.
   */
  finish(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    return this.submit(async () => {
      this.finishing = true
      const failedBefore = this.arrivals.failed
      try {
        await this.arrivals.waitForAll()
        // Barcodes scanned while this command runs are rejected but do not block it. Barcodes that an earlier attempt has
        // rejected do: the user has seen them since and must decide about them.
        const blocksFinish = (arrival: Arrival) =>
          arrival.fault !== REJECTED_WHILE_FINISHING || failedBefore.includes(arrival)
        const blocking = this.arrivals.list.filter(blocksFinish)
        if (blocking.length) return this.showTip(`${blocking.length}项未加入，请重试或忽略！`)
        // Leaving the page during the lookups cancels the command.
        if (!this.isOpen) throw new Error(PAGE_CLOSED)
        await run()
      } finally {
        this.finishing = !this.isOpen
      }
    }, loading)
  }

  async handleEvent(eventID: number, param: unknown) {
    await super.handleEvent(eventID, param)
    if (eventID === EVENT_CHECK_USER_AFTER || eventID === EVENT_LOGOUT)
      this.operator = lxapp.operator
    // The sign-in page opens now and must not be covered by this form's loading toast. A tap on this page shows the
    // toast again.
    if (eventID === EVENT_LOGOUT) this.hideLoading()
  }

  /** Also closes an open question: it belongs to this page. */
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
  /** Asks a question in the middle of a command. The loading toast is hidden meanwhile. */
  async askDuringCommand(message: string) {
    this.hideLoading()
    const isConfirmed = await this.showAsk(message)
    if (isConfirmed) this.showLoading(PLEASE_WAIT)
    return isConfirmed
  }
  /**
   * Asks whether to overwrite changes that others have saved. If the page was left, the user cannot be asked, so the
   * command fails with `reason`.
   */
  confirmOverwrite(reason: string) {
    if (!this.isOpen) throw new Error(`${reason}！`)
    return this.askDuringCommand(`${reason}，是否覆盖？`)
  }
  showInput(text: string) {
    return showInput(text)
  }
}
