import { isReactive } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { ListPaging } from './listPaging'

const reply = (ids: number[], totalpage: number | string = 3) => ({
  list: { detail: ids, foot: { totalpage: totalpage as number } },
})

let list: ListPaging<number>
let typed: string
const ask = () => list.createRequest({ servermethod: 'goods' }, () => typed)

beforeEach(() => {
  vi.useFakeTimers()
  list = new ListPaging()
  typed = ''
})

test('the next page may be asked for a second after the last, and none after the end', () => {
  list.acceptResponse(reply([1, 2], '2'), ask())
  vi.advanceTimersByTime(999)
  expect(list.finished).toBe(true)
  vi.advanceTimersByTime(1)
  expect(list.finished).toBe(false)
  list.selectNextPage()
  list.acceptResponse(reply([3], '2'), ask())
  vi.runAllTimers()
  expect(list.finished).toBe(true)
  expect(list.rows).toEqual([1, 2, 3])
  expect(list.pages.map(({ start }) => start)).toEqual([0, 2])
})

test('a late reply never mixes with a newer search', () => {
  list.acceptResponse(reply([1, 2]), ask())
  list.selectNextPage()
  const secondPage = ask()
  typed = '茶'
  list.selectFirstPage()
  const search = ask()
  expect(list.acceptResponse(reply([9], 1), search)).toBe(true)
  expect(list.acceptResponse(reply([3, 4]), secondPage)).toBe(false)
  list.acceptFailure(secondPage)
  vi.runAllTimers()
  expect(list).toMatchObject({ rows: [9], finished: true, failed: false })
})

test('what another search has found can not be tapped while a new one is on its way', () => {
  typed = '茶'
  list.acceptResponse(reply([1]), ask())
  const tappable = () => !list.isLoadingOtherSearch
  list.selectFirstPage()
  const same = ask()
  expect(tappable()).toBe(true)
  list.acceptResponse(reply([1]), same)
  typed = '水'
  list.selectFirstPage()
  const other = ask()
  expect(tappable()).toBe(false)
  list.acceptFailure(other)
  expect(tappable()).toBe(true)
})

test('text typed but not searched for does not travel with the next page', () => {
  typed = '茶'
  list.acceptResponse(reply([1]), ask())
  typed = '茶叶'
  list.selectNextPage()
  expect(ask()).toMatchObject({ pageid: 1, searchstr: '茶' })
})

test('a failed page keeps the rows and can be tried again', () => {
  list.acceptResponse(reply([1]), ask())
  list.selectNextPage()
  list.acceptFailure(ask())
  expect(list).toMatchObject({ failed: true, loading: false, rows: [1] })
  list.selectNextPage()
  expect(ask()).toMatchObject({ pageid: 1 })
  expect(list.failed).toBe(false)
})

test('classes are asked for until a reply has brought them, be there none', () => {
  list.acceptResponse(reply([1]), ask())
  const again = ask()
  expect(again.class).toBe(true)
  list.acceptResponse({ ...reply([1]), class: [] }, again)
  expect(ask().class).toBe(false)
})

test.each([
  ['rows', { list: { detail: null as unknown as number[], foot: { totalpage: 0 } } }],
  ['a list', {}],
])('an answer without %s ends the list', (_, answer) => {
  list.acceptResponse(reply([1]), ask())
  vi.runAllTimers()
  list.selectNextPage()
  expect(list.acceptResponse(answer, ask())).toBe(true)
  vi.runAllTimers()
  expect(list).toMatchObject({ rows: [1], show_data: true, finished: true })
})

test('the rows that a screen is handed are those that are drawn', () => {
  const data = { list: { detail: [{ id: 1 }], foot: { totalpage: 1 } } }
  const paging = new ListPaging<{ id: number }>()
  paging.acceptResponse(data)
  expect(isReactive(data.list.detail[0])).toBe(true)
  expect(data.list.detail[0]).toBe(paging.rows[0])
})
