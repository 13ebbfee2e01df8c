/*
 * Checks the finished registry together with the functions that look up ids, check rights and run
 * actions. The tests share the global `lxapp`, which is reset before each one to a signed-in user
 * without rights. Ids are written as plain numbers, so a shifted id in the tables makes a test
 * fail.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { checkLimit, checkLimitOtherBill, createActions, getBasicAction, getBillAction } from '..'
import { runAction } from '..'

const showTip = vi.fn()
const openPage = vi.fn(async () => undefined)

beforeEach(() => {
  // Clears the recorded calls, which later tests count, but keeps the mock implementations.
  vi.clearAllMocks()
  createActions()
  const view = { main: { pages: ['main'] } }
  Object.assign(lxapp, { isLogin: true, operator: { id: 7 }, limit: [], showTip, openPage, view })
})

test('the registry finds an action by its id', () => {
  expect(lxapp.action[149]).toMatchObject({ title: '会员卡停用', param: { actiontype: 2 } })
})

// Type 309 shows how the account type matters: 101 finds the row with list id 97, so "add" is 97 +
// 2 = 99, while 0 matches no row and "list" falls back to 112.
test.each([
  [1001, 'edit', 308, 8],
  [309, 'add', 101, 99],
  [309, 'list', 101, 97],
  [309, 'list', 0, 112],
  [309, 'edit', 114, 0],
  [309, 'edit', 100, 0],
  [2021, 'edit', 0, 224],
  [2021, 'add', 0, 0],
  [2003, 'del', 0, 15028],
  [1004, 'list', 0, 0],
  [2015, 'edit', 0, 0],
] as const)('basic type %i, %s, account type %i: action %i', (basictype, word, type, action) => {
  expect(getBasicAction(basictype, word, type)).toBe(action)
})

test.each([
  [15021, 'uncheck', 15050],
  [10003, 'uncheck', 10006],
  [15004, 'edit', 15004],
  [15004, 'view', 0],
  [16001, 'edit', 0],
])('bill type %i, %s: action %i', (billtype, word, action) => {
  expect(getBillAction(billtype, word)).toBe(action)
})

test.each([
  ['an administrator may run every action', { operator: { id: 1, isadmin: 1 } }, 40022, true],
  ['some actions need no right', {}, 40021, true],
  ['other actions do', {}, 40022, false],
  ['rights may come as text', { limit: ['20011'] }, 20011, true],
  ['without a sign-in there are no rights', { operator: undefined, limit: [1] }, 1, false],
  [
    'without a sign-in, actions that need no right are allowed',
    { operator: undefined, limit: [1] },
    30016,
    true,
  ],
])('%s', (_, state, action, allowed) => {
  // An `operator: undefined` in the case overwrites the default user, because `Object.assign`
  // copies undefined values too.
  Object.assign(lxapp, state)
  expect(checkLimit(action)).toBe(allowed)
  expect(showTip).toHaveBeenCalledTimes(allowed ? 0 : 1)
})

test("opening another user's bill needs a right, a customer's bill does not", () => {
  // The signed-in user has id 7, so creator 8 is someone else, while the text '7' counts as the
  // same user.
  expect(checkLimitOtherBill({ creatortype: 0, creator_id: 8 })).toBe(false)
  expect(checkLimitOtherBill({ creatortype: 0, creator_id: '7' })).toBe(true)
  expect(checkLimitOtherBill({ creatortype: 1, creator_id: 8 })).toBe(true)
  lxapp.limit = [31001]
  expect(checkLimitOtherBill({ creatortype: 0, creator_id: 8 })).toBe(true)
})

test('an action opens its own page with the parameters of the caller', async () => {
  lxapp.limit = [20011]
  await runAction(20011, { page: 'other', billtype: 15005, startdate: 1 })
  // The caller's `page` loses because `runAction` sets the page last, but the caller's `billtype`
  // replaces the action's own.
  expect(openPage).toHaveBeenCalledWith(
    expect.objectContaining({ page: 'billList', billtype: 15005, billstate: 1002, startdate: 1 }),
  )
  // The registered action must keep its own bill type, or one call would change the next.
  expect(lxapp.action[20011]?.param.billtype).toBe(15004)
})

test('an action that is not allowed or has no page opens nothing', async () => {
  await runAction(20011)
  expect(showTip).toHaveBeenCalledWith('您没有使用此功能的权限！')
  await runAction(40017)
  expect(openPage).not.toHaveBeenCalled()
})

test('without a sign-in, a message says that the action is not allowed, and the sign-in page opens', async () => {
  Object.assign(lxapp, { isLogin: false, operator: undefined })
  await runAction(20011)
  expect(showTip).toHaveBeenCalledWith('您没有使用此功能的权限！')
  // `runAction` does not wait for the sign-in page to open, so the test has to poll for it.
  await vi.waitFor(() => expect(openPage).toHaveBeenCalledWith({ page: 'login' }))
})
