/*
 * Drives ListPaging without a server: a test prepares a page, creates the request and hands in a
 * response or a failure. Requests are matched by identity, so a test must keep the request object
 * to answer it late. Fake timers control the pause before the next page.
 */
import { isReactive } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { ListPaging } from './listPaging'

const response = (ids: number[], totalpage: number | string = 3) => ({
  list: { detail: ids, foot: { totalpage: totalpage as number } },
})

let list: ListPaging<number>
let typed: string
const request = () => list.createRequest({ servermethod: 'goods' }, () => typed)

beforeEach(() => {
  vi.useFakeTimers()
  list = new ListPaging()
  typed = ''
})

// The total "2" makes page 1 the last, so page 0 starts the timer of 1000 ms and page 1 starts
// none. The second page starts at index 2, after the two rows of the first.
test('the next page may load a second after the last one, and none after the end', () => {
  list.acceptResponse(response([1, 2], '2'), request())
  vi.advanceTimersByTime(999)
  expect(list.finished).toBe(true)
  vi.advanceTimersByTime(1)
  expect(list.finished).toBe(false)
  list.prepareNextPage()
  list.acceptResponse(response([3], '2'), request())
  vi.runAllTimers()
  expect(list.finished).toBe(true)
  expect(list.rows).toEqual([1, 2, 3])
  expect(list.pages.map(({ start }) => start)).toEqual([0, 2])
})

test('the late response of an earlier search is ignored', () => {
  list.acceptResponse(response([1, 2]), request())
  list.prepareNextPage()
  const secondPage = request()
  typed = '茶'
  list.prepareFirstPage()
  const search = request()
  expect(list.acceptResponse(response([9], 1), search)).toBe(true)
  expect(list.acceptResponse(response([3, 4]), secondPage)).toBe(false)
  list.markFailed(secondPage)
  vi.runAllTimers()
  expect(list).toMatchObject({ rows: [9], finished: true, failed: false })
})

// Repeating a search keeps _searchstr equal to _shownSearchstr, so the old rows stay tappable. A
// failure ends loading, which makes them tappable again.
test('the rows of the last search cannot be tapped while a different one loads', () => {
  typed = '茶'
  list.acceptResponse(response([1]), request())
  const tappable = () => !list.isLoadingNewSearch
  list.prepareFirstPage()
  const same = request()
  expect(tappable()).toBe(true)
  list.acceptResponse(response([1]), same)
  typed = '水'
  list.prepareFirstPage()
  const other = request()
  expect(tappable()).toBe(false)
  list.markFailed(other)
  expect(tappable()).toBe(true)
})

test('the next page uses the search text of the first page, not what was typed since', () => {
  typed = '茶'
  list.acceptResponse(response([1]), request())
  typed = '茶叶'
  list.prepareNextPage()
  expect(request()).toMatchObject({ pageid: 1, searchstr: '茶' })
})

test('a failed page keeps the rows and can be requested again', () => {
  list.acceptResponse(response([1]), request())
  list.prepareNextPage()
  // A failure leaves pageID at 0, so the retry asks for page 0 + 1 again.
  list.markFailed(request())
  expect(list).toMatchObject({ failed: true, loading: false, rows: [1] })
  list.prepareNextPage()
  expect(request()).toMatchObject({ pageid: 1 })
  expect(list.failed).toBe(false)
})

test('classes are requested until a response contains them, even if there are none', () => {
  list.acceptResponse(response([1]), request())
  const again = request()
  expect(again.class).toBe(true)
  // An empty array is truthy, so it still sets classInited.
  list.acceptResponse({ ...response([1]), class: [] }, again)
  expect(request().class).toBe(false)
})

test.each([
  ['rows', { list: { detail: null as unknown as number[], foot: { totalpage: 0 } } }],
  ['a list', {}],
])('a response without %s ends the list', (_, data) => {
  list.acceptResponse(response([1]), request())
  // Lets finished become false first, so that the final check proves that the response itself set
  // it to true.
  vi.runAllTimers()
  list.prepareNextPage()
  expect(list.acceptResponse(data, request())).toBe(true)
  vi.runAllTimers()
  expect(list).toMatchObject({ rows: [1], show_data: true, finished: true })
})

test('the rows handed to the parent are the same reactive objects that are drawn', () => {
  const data = { list: { detail: [{ id: 1 }], foot: { totalpage: 1 } } }
  const paging = new ListPaging<{ id: number }>()
  // Without a request, the check for the latest one is skipped. The reactive array is written back
  // into data.list.detail.
  paging.acceptResponse(data)
  expect(isReactive(data.list.detail[0])).toBe(true)
  expect(data.list.detail[0]).toBe(paging.rows[0])
})
