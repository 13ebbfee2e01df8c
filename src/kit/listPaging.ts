import { markRaw, reactive, shallowReactive } from 'vue'
import { S2I } from '@/core/comDriver'
import { PAGE_SIZE } from '@/core/constants'
import type { PageDataEntry } from '@/framework'
import type { ClassRow, ListData } from '@/server/contract'

/** How long after a page the next one may be asked for. */
const NEXT_PAGE_INTERVAL = 1000

export interface ListPage<Row> {
  rows: Row[]
  /** The place of its first row in the whole list. */
  start: number
}

/**
 * The state of a list that loads page by page. Only the latest request counts: a reply or a failure of
 * an earlier one changes nothing.
 */
export class ListPaging<Row = unknown> {
  pageID = 0
  loadingPageID = 0
  pageSize = PAGE_SIZE
  classID = 0
  /** A reply has brought the classes, be there none. */
  classInited = false
  classData: ClassRow[] = []
  pages: ListPage<Row>[] = shallowReactive([])
  /** No further page may be asked for. */
  finished = true
  loading = false
  failed = false
  /** A reply has come. */
  show_data = false
  _searchstr?: unknown
  /** What the rows were searched with. */
  _shownSearchstr?: unknown
  _latestRequest?: PageDataEntry
  _timer?: ReturnType<typeof setTimeout>

  constructor(classID = 0) {
    const self = reactive(this) as this
    self.classID = classID
    return self
  }

  /** The entry of the next request. Further pages repeat the search text of the first. */
  createRequest(entry: PageDataEntry, searchstr: () => unknown): PageDataEntry {
    if (this.loadingPageID === 0) this._searchstr = searchstr()
    clearTimeout(this._timer)
    this.loading = true
    this.failed = false
    return (this._latestRequest = markRaw({
      ...entry,
      class: !this.classInited,
      classid: this.classID,
      pageid: this.loadingPageID,
      pagesize: this.pageSize,
      searchstr: this._searchstr,
    }))
  }

  /** Takes a reply over; false when it answers an earlier request. */
  acceptResponse(data: Partial<ListData<Row>>, asked?: PageDataEntry): boolean {
    if (asked && asked !== this._latestRequest) return false
    this.show_data = true
    this.loading = false
    if (data.class) {
      this.classData = data.class
      this.classInited = true
    }
    if (!data.list) {
      this._endPage(false)
      return true
    }

    this.pageID = this.loadingPageID
    if (this.pageID === 0) this.pages.length = 0
    this._shownSearchstr = this._searchstr
    // The screen works on the very rows that are drawn.
    const rows = (data.list.detail = reactive(data.list.detail ?? []) as Row[])
    if (rows.length) this.pages.push({ rows, start: this.rowCount })
    this._endPage(this.pageID < S2I(data.list.foot?.totalpage) - 1)
    return true
  }

  acceptFailure(asked: PageDataEntry) {
    if (asked !== this._latestRequest) return
    this.loading = false
    this.failed = true
  }

  _endPage(hasMore: boolean) {
    clearTimeout(this._timer)
    this.finished = true
    if (hasMore) this._timer = setTimeout(() => (this.finished = false), NEXT_PAGE_INTERVAL)
  }

  /** From here on the first page is asked for. */
  selectFirstPage(classID = this.classID) {
    this.classID = classID
    this.pageID = this.loadingPageID = 0
  }

  selectNextPage() {
    this.loadingPageID = this.pageID + 1
  }

  clear() {
    this.selectFirstPage(0)
    this.classInited = false
  }

  /** What is shown is no answer to what was asked last. */
  get isOutdated() {
    return !this.loadingPageID && (this.loading || this.failed)
  }

  /** The rows of another search are on their way: who taps now means those. */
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
