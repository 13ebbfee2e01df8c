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

/**
 * Replaces the rows of `list` with reactive ones, and returns them. The parent component also gets `list` and may
 * change the rows. Only changes to reactive rows become visible.
 */
function makeRowsReactive<Row>(list: ListData<Row>['list']) {
  const rows = reactive(list.detail ?? []) as Row[]
  list.detail = rows
  return rows
}

/** The state of a list that loads page by page. Only the response to the latest request counts; others are ignored. */
export class ListPaging<Row = unknown> {
  pageID = 0
  loadingPageID = 0
  pageSize = PAGE_SIZE
  classID = 0
  /** Whether the server has returned the goods classes. After that, they are not requested again. */
  classInited = false
  classData: ClassRow[] = []
  pages: ListPage<Row>[] = shallowReactive([])
  /** True while no more rows may be requested: at the end of the list, and for a second after rows have arrived. */
  finished = true
  loading = false
  failed = false
  /** Whether any response has arrived. Until then, it is unknown whether the list is empty. */
  show_data = false
  _searchstr?: unknown
  /** The search text for which the visible rows were found. `_searchstr` may already belong to a newer search. */
  _shownSearchstr?: unknown
  _latestRequest?: PageDataEntry
  _nextPageTimer?: ReturnType<typeof setTimeout>

  /** Returns a reactive object, so that the page shows the changes made by the methods. */
  constructor(classID = 0) {
    this.classID = classID
    return reactive(this) as this
  }

  /**
   * Creates the request for the page `loadingPageID` of the list. The search text is read for the first page. Further
   * pages use the same text, even if the search field has changed.
   */
  createRequest(entry: PageDataEntry, searchstr: () => unknown): PageDataEntry {
    if (this.loadingPageID === 0) this._searchstr = searchstr()
    clearTimeout(this._nextPageTimer)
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

  /** Shows the rows of a response and returns true. Ignores responses to earlier requests and returns false. */
  acceptResponse(data: Partial<ListData<Row>>, request?: PageDataEntry): boolean {
    if (request && request !== this._latestRequest) return false
    this.show_data = true
    this.loading = false
    if (data.class) {
      this.classData = data.class
      this.classInited = true
    }
    this._blockNextPage()
    if (data.list) {
      this._showPage(data.list)
      const lastPageID = S2I(data.list.foot?.totalpage) - 1
      const hasNextPage = this.pageID < lastPageID
      if (hasNextPage) this._allowNextPageLater()
    }
    return true
  }

  /** Shows the rows of the loaded page. The first page replaces all earlier rows. Other pages are added below them. */
  _showPage(list: ListData<Row>['list']) {
    this.pageID = this.loadingPageID
    this._shownSearchstr = this._searchstr
    const isFirstPage = this.pageID === 0
    if (isFirstPage) this.pages.length = 0
    const rows = makeRowsReactive(list)
    if (rows.length) this.pages.push({ rows, start: this.rowCount })
  }

  markFailed(request: PageDataEntry) {
    if (request !== this._latestRequest) return
    this.loading = false
    this.failed = true
  }

  _blockNextPage() {
    clearTimeout(this._nextPageTimer)
    this.finished = true
  }

  _allowNextPageLater() {
    this._nextPageTimer = setTimeout(() => (this.finished = false), NEXT_PAGE_INTERVAL)
  }

  /** Makes the next request load the first page of the goods class `classID` (0: all goods). */
  prepareFirstPage(classID = this.classID) {
    this.classID = classID
    this.pageID = 0
    this.loadingPageID = 0
  }

  /** Makes the next request load the page after the last one that was shown. */
  prepareNextPage() {
    this.loadingPageID = this.pageID + 1
  }

  /** Makes the next request load the first page of all goods, and the goods classes again. */
  reset() {
    this.prepareFirstPage(0)
    this.classInited = false
  }

  /** Whether the visible rows are old, because a reload of the whole list is running or has failed. */
  get showsOldRows() {
    const replacesAllRows = this.loadingPageID === 0
    return replacesAllRows && (this.loading || this.failed)
  }

  /** Whether the results of a new search are loading. Until they arrive, taps must not select the old rows. */
  get isLoadingNewSearch() {
    const isReloading = this.loading && this.showsOldRows
    return isReloading && this._searchstr !== this._shownSearchstr
  }

  get rowCount() {
    const last = this.pages.at(-1)
    return last ? last.start + last.rows.length : 0
  }

  get rows(): Row[] {
    return this.pages.flatMap(({ rows }) => rows)
  }
}
