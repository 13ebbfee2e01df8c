/**
 * The form of a page that consists of components: loads their data, passes events between them and shows dialogs.
 *
 * Which method for which job:
 * - `read` loads data. Errors are only shown while the page is open.
 * - `submit` sends a command to the server, one at a time. Errors are shown even after the user has left the page.
 * - `finish` is a `submit` for commands that close the page. It first waits for running lookups, e.g. of scanned goods.
 * - `sendOnce`, within `submit` or `finish`, sends a command that must not be carried out twice (see lostCommands.ts).
 * - `expect` looks up something for the page, e.g. goods, while the user goes on working. `scan` looks up a barcode.
 * - `load` only shows the loading toast. `command` only makes sure that one command runs at a time.
 */

import { markRaw, shallowReactive } from 'vue'
import { waitUntilSignedIn, currentUserKey } from '@/core/awaitOrFindResult'
import { EVENT_CHECK_USER_AFTER, EVENT_LOGOUT } from '@/core/constants'
import { getComponentParam as addAppId } from '@/core/appDriver'
import { NoAnswer, SignedOut, messageOf } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { Operator } from '@/core/session'
import { getPageData } from '@/server'
import type { PageDataReply, PageDataRequest } from '@/server/contract'
import { Lookups, type Lookup } from './lookups'
import { BaseForm } from './baseForm'
import {
  COMMUNICATING,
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
import { isBelowOtherPage } from './pageStack'
import type { ScanReceiver } from './scanner'
import { screensWithin, type FormEventParam, type PageDataEntry, type Screen } from './screen'

const REJECTED_WHILE_FINISHING = '正在提交'

/**
 * `BaseForm` only opens and closes a page. This class adds the components on the page, the requests for their data and
 * the commands of the user.
 */
export class Form extends BaseForm {
  operator: Operator | undefined = lxapp.operator
  useComponent = false
  _components = markRaw(new Set<Screen>())
  /** The latest request of each component. Responses to earlier requests are ignored. */
  _lastRequests = markRaw(new Map<string, PageDataEntry>())
  /** Running and failed lookups, e.g. of scanned goods, whose results are added to this page. */
  lookups = shallowReactive(new Lookups())
  /** Receives scanned barcodes; undefined if the page does not use any. */
  scanReceiver?: ScanReceiver
  /** True while `finish` is running, and afterwards if the page is closed. New scans are rejected then. */
  finishing = false
  _loadingMessage = ''
  _loadingCount = 0
  /** Ids of the components whose data could not be loaded. The page offers a retry for them. */
  unloaded = new Set<string>()
  _lostCommands = markRaw(new LostCommands(this))
  findEarlierResult = this._lostCommands.findEarlierResult.bind(this._lostCommands)
  sendOnce = this._lostCommands.sendOnce.bind(this._lostCommands)

  addComponent(component: Screen) {
    this._components.add(component)
  }

  removeComponent(component: Screen) {
    this._components.delete(component)
  }

  /** The page's title, used in messages. Subclasses override this. */
  get title() {
    return ''
  }

  /** The component to which loading is limited, e.g. the visible tab. If undefined, the whole page loads. */
  getComponentRoot(): Screen | undefined {
    return undefined
  }

  /** The components of the page in their order on the screen; with `root`, only that component and those inside it. */
  pageComponents(root?: Screen) {
    return screensWithin(this._components, root)
  }

  async loadDefault() {
    await super.loadDefault()
    const components = this.pageComponents(this.getComponentRoot())
    for (const { hooks } of components) hooks.loadDefault?.()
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

  /** The request for the data of all components, or only of `onlyID`. Each component can add parameters to its part. */
  getComponentParam(onlyID?: string): PageDataRequest {
    const components: PageDataRequest['components'] = {}
    const root = this.getComponentRoot()
    for (const { componentID, serverMethod, hooks } of this.pageComponents(root)) {
      const isWanted = !onlyID || onlyID === componentID
      if (!serverMethod || !isWanted) continue
      const defaultEntry = { servermethod: serverMethod }
      const entry = hooks.getUserParam?.(defaultEntry) ?? defaultEntry
      components[componentID] = entry
      this._lastRequests.set(componentID, entry)
    }
    return addAppId({ pageid: 0, components })
  }

  /** Sends a request for component data. Returns undefined if the request fails or no component needs data. */
  async getComponentData(
    request: PageDataRequest,
    showsErrors = true,
  ): Promise<PageDataReply | undefined> {
    if (!Object.keys(request.components).length) return undefined
    // If another page covers this page, an error would seem to come from there. This page offers a retry instead.
    const mayShowErrors = showsErrors && !this.isBelowOtherPage
    const showsErrorNow = () => mayShowErrors && this.isOpen && !this.isBelowOtherPage
    return this.read(() => getPageData(request), COMMUNICATING, showsErrorNow)
  }

  /**
   * Passes the loaded data to the components that have requested it. Components without a `serverMethod` request no
   * data, but their hook `showData` is called after every load.
   */
  showComponentData(
    response?: PageDataReply,
    root = this.getComponentRoot(),
    request?: PageDataRequest,
  ) {
    for (const { componentID, serverMethod, hooks } of this.pageComponents(root)) {
      if (!serverMethod) hooks.showData?.()
      const entry = request?.components[componentID]
      const isLatestRequest = entry && entry === this._lastRequests.get(componentID)
      if (!isLatestRequest) continue

      this.unloaded.delete(componentID)
      const result = response?.components?.[componentID]
      if (result) hooks.showData?.(result.data ?? undefined, entry)
      else if (hooks.loadFailed) hooks.loadFailed(entry)
      else this.unloaded.add(componentID)
    }
  }

  /** Passes a form event to all components. Returns their responses in page order. */
  sendEvent(name: string, param: FormEventParam = {}): unknown[] {
    const responses = this.pageComponents().map(({ hooks }) => hooks.receiveEvent?.(name, param))
    return responses.filter((response) => !!response).map(({ data }) => data)
  }

  /**
   * Runs a command if no other command is running. Otherwise, only shows the loading toast again, because a message may
   * have replaced the toast.
   */
  async command(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    if (this.busy) {
      if (this._loadingCount) this.showLoading(this._loadingMessage)
      return
    }
    this.busy = true
    this._loadingMessage = loading
    try {
      await run()
    } finally {
      // On a closed page, `busy` stays true, so that no other command can start there.
      this.busy = !this.isOpen
      this.reportPendingResult()
    }
  }

  /**
   * Shows the loading toast while `run` is running. If several calls overlap, the toast stays until the last one ends.
   */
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
   * Loads data while the loading toast is shown. Returns undefined after a failure. The error is shown if `showsError`
   * returns true: by default, while the page is open.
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

  /** Sends a command to the server while the loading toast is shown. Shows an error if the command fails. */
  submit(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    const userKey = currentUserKey()
    return this.command(async () => {
      try {
        await this.load(run, loading)
      } catch (error) {
        // The message about an expired sign-in asks the user to sign in, so the message must not wait for a sign-in.
        const isSignInExpired = error instanceof SignedOut
        // Another user may have signed in since the page was closed. Only the sender of the command may see the error.
        if (!this.isOpen && !isSignInExpired) await waitUntilSignedIn(userKey)
        this.showFailure(error as Error)
      }
    }, loading)
  }

  /**
   * Shows why a command has failed. If the user has left the page, shows a dialog with the page's title, because a
   * toast could go unnoticed.
   */
  showFailure(error: Error) {
    if (this.isOpen || !this.title) {
      this.showError(messageOf(error))
      return
    }
    if (error instanceof NoAnswer) {
      void showAlert(`${this.title}提交后没有收到答复，可能已成功，请先查看！`)
      return
    }
    const reason = error instanceof SignedOut ? '登录已失效，请重新登录！' : messageOf(error)
    if (reason) void showAlert(`${this.title}提交失败：${reason}`)
  }

  /**
   * Looks up something, e.g. goods, while the user goes on working. `accept` adds the result to the page, or returns a
   * message why this is impossible. The component `LxArrivals` lists running and failed lookups, and has a button to
   * retry.
   */
  expect<Found>(
    name: string,
    find: () => Promise<Found>,
    accept: (found: Found) => string | void | Promise<string | void>,
    timeout?: number,
  ) {
    const acceptWhileOpen = (found: Found) => (this.isOpen ? accept(found) : undefined)
    return this.lookups.run(name, find, acceptWhileOpen, timeout)
  }

  get isBelowOtherPage() {
    return isBelowOtherPage(this)
  }

  /**
   * Looks up a scanned barcode and adds the goods to the page. The scan is rejected while a `finish` is running. It is
   * also rejected while another page covers this page, because the user may be adding the same goods there.
   */
  scan<Found>(
    code: string,
    find: () => Promise<Found>,
    accept: (found: Found) => string | void | Promise<string | void>,
  ) {
    const findOrReject = async () => {
      if (this.finishing) throw new Error(REJECTED_WHILE_FINISHING)
      if (this.isBelowOtherPage) throw new Error('扫码时打开了其他页面')
      return find()
    }
    return this.expect(`条码 ${code}`, findOrReject, accept)
  }

  /** Waits for all running lookups. Returns a message if the user has to retry or dismiss failed ones first. */
  async waitForLookups(): Promise<string | undefined> {
    const failedBefore = this.lookups.failed
    await this.lookups.waitForAll()
    // Failed lookups count. Barcodes that were scanned and rejected during a `finish` do not.
    const isBlocking = (lookup: Lookup) =>
      lookup.fault !== REJECTED_WHILE_FINISHING || failedBefore.includes(lookup)
    const blockingLookups = this.lookups.list.filter(isBlocking)
    if (blockingLookups.length) return `${blockingLookups.length}项未加入，请重试或忽略！`
  }

  /**
   * Sends a command that closes the page, after all running lookups have ended. If a lookup has failed, the command is
   * not sent: the user has to retry or dismiss the lookup first.
   */
  finish(run: () => Promise<unknown>, loading = PLEASE_WAIT) {
    return this.submit(async () => {
      this.finishing = true
      try {
        const fault = await this.waitForLookups()
        if (fault) return this.showTip(fault)
        // If the user has left the page during the lookups, the command is not sent.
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
    // The loading toast of this form must not cover the sign-in page, which opens now.
    if (eventID === EVENT_LOGOUT) this.hideLoading()
  }

  /** Also closes the question on the screen, because the question belongs to this page. */
  leave() {
    super.leave()
    dropQuestion()
  }

  _closeAndUnregister() {
    for (const { hooks } of this.pageComponents()) hooks.closeForm?.()
    this.hideLoading()
    super._closeAndUnregister()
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
  showInput(question: string) {
    return showInput(question)
  }
}
