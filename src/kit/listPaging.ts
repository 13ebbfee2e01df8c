import { markRaw, reactive, shallowReactive } from 'vue'
import { S2I } from '@/core/comDriver'
import { PAGE_SIZE } from '@/core/constants'
import type { PageDataEntry } from '@/framework'
import type { ClassRow, ListData } from '@/server/contract'

/** Milliseconds between the arrival of a page and the earliest request for the next one. */
const NEXT_PAGE_INTERVAL = 1000

export interface ListPage<Row> {
  rows: Row[]
  /** The index that the first row of this page has in the whole list. */
  start: number
}

/** The state of a list that loads page by page. Only the response to the latest request counts; others are ignored. */
export class ListPaging<Row = unknown> {
  pageID = 0
  loadingPageID = 0
  pageSize = PAGE_SIZE
  classID = 0
  /** Whether the server has returned the goods classes. They are requested only until then. */
  classInited = false
  classData: ClassRow[] = []
  pages: ListPage<Row>[] = shallowReactive([])
  /** Whether no further page may be requested, either at the end of the list or right after a page has arrived. */
  finished = true
  loading = false
  failed = false
  /** Whether any response has arrived. Before that, nobody knows whether the list is empty. */
  show_data = false
  _searchstr?: unknown
  /** The search text of the visible rows. */
  _shownSearchstr?: unknown
  _latestRequest?: PageDataEntry
  _timer?: ReturnType<typeof setTimeout>

  /** Returns a reactive object, so that the page shows the changes made by the methods. */
  constructor(classID = 0) {
    const self = reactive(this) as this
    self.classID = classID
    return self
  }

  /** Creates the request for the selected page. Further pages repeat the search text of the first one. */
  createRequest(entry: PageDataEntry, searchstr: () => unknown): PageDataEntry {
    if (this.loadingPageID === 0) this._searchstr = searchstr()
    clearTimeout(this._timer)
    this.loading = true
    this.failed = false
    const request = markRaw({
      ...entry,
      class: !this.classInited,
      classid: this.classID,
      pageid: this.loadingPageID,
      pagesize: this.pageSize,
      searchstr: this._searchstr,
    })
    this._latestRequest = request
    return request
  }

  /** Adds the rows of a response. Returns false if it belongs to an earlier request and is ignored. */
  acceptResponse(data: Partial<ListData<Row>>, request?: PageDataEntry): boolean {
    if (request && request !== this._latestRequest) return false
    this.show_data = true
    this.loading = false
    if (data.class) {
      this.classData = data.class
      this.classInited = true
    }
    if (data.list) this._showPage(data.list)
    else this._blockNextPage()
    return true
  }

  /** Shows the rows of the loaded page. The first page replaces all earlier rows. Other pages are added below them. */
  _showPage(list: ListData<Row>['list']) {
    this.pageID = this.loadingPageID
    if (this.pageID === 0) this.pages.length = 0
    this._shownSearchstr = this._searchstr
    // The parent component also gets `list` and may change the rows. Only changes to reactive rows become visible.
    const rows = reactive(list.detail ?? []) as Row[]
    list.detail = rows
    if (rows.length) this.pages.push({ rows, start: this.rowCount })
    const lastPageID = S2I(list.foot?.totalpage) - 1
    this._blockNextPage()
    if (this.pageID < lastPageID) this._allowNextPageLater()
  }

  acceptFailure(request: PageDataEntry) {
    if (request !== this._latestRequest) return
    this.loading = false
    this.failed = true
  }

  _blockNextPage() {
    clearTimeout(this._timer)
    this.finished = true
  }

  _allowNextPageLater() {
    this._timer = setTimeout(() => (this.finished = false), NEXT_PAGE_INTERVAL)
  }

  /** Makes the next request start the list over. */
  selectFirstPage(classID = this.classID) {
    this.classID = classID
    this.pageID = 0
    this.loadingPageID = 0
  }

  selectNextPage() {
    this.loadingPageID = this.pageID + 1
  }

  /** Makes the next request start over without a selected class, and load the classes again. */
  clear() {
    this.selectFirstPage(0)
    this.classInited = false
  }

  /** Whether the visible rows are old, because a reload of the whole list is running or has failed. */
  get isOutdated() {
    const isReload = this.loadingPageID === 0
    return isReload && (this.loading || this.failed)
  }

  /** Whether the results of a different search are loading. Until they arrive, taps must not select the old rows. */
  get isLoadingOtherSearch() {
    return this.loading && this.isOutdated && this._shownSearchstr !== this._searchstr
  }

  get rowCount() {
    const last = this.pages.at(-1)
    return last ? last.start + last.rows.length : 0
  }

  get rows(): Row[] {
    return this.pages.flatMap(({ rows }) => rows)
  }
}
