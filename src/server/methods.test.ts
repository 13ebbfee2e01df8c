/*
 * Calls the exported server functions against a mocked request module, and checks both what they
 * send and what they make of the reply. The first table compares the method name and data of a
 * request, and the test after it the whole body of a request without a token. The others feed
 * prepared replies to functions that add flags or names to records, or sort them. Recorded calls
 * and replies are reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sendQuery, sendCommand, request } from '@/core/request'
import * as server from '.'

// The method builders receive `sendQuery` and `sendCommand` while '.' is loading, so the mocks
// must exist by then. Vitest moves this call above the imports.
vi.mock('@/core/request', () => ({
  sendQuery: vi.fn(),
  sendCommand: vi.fn(),
  request: vi.fn(),
  checkResult: vi.fn((response: { result: unknown }) => response.result),
}))
beforeEach(() => vi.resetAllMocks())

/** The data as it is sent: JSON drops fields without a value. */
const sent = (data: unknown) => JSON.parse(JSON.stringify(data)) as unknown

// A row holds a title, the call, the expected method name and the expected data. Fields that are
// `undefined` vanish in `sent`, but 0 and '' stay and must be listed.
test.each([
  [
    'arguments become fields of the data',
    () => server.deleteBasic(308, 7),
    'deleteBasic',
    { basictype: 308, basicid: 7 },
  ],
  ['a method without arguments', () => server.getSystems(), 'getSystems', {}],
  [
    'the default of an argument',
    () => server.getPosPrintTemplate('mobile_print_15004'),
    'getSystem',
    { name: 'mobile_print_15004', tenant_operator_id: 0 },
  ],
  [
    'the classes of a basic type',
    () => server.getTreeData(308),
    'getBasicList',
    { subtype: 308, basictype: 1001, type: 1 },
  ],
  [
    'a search in one store',
    () => server.searchBasic(308, 2, '690', { stock_id: 3 }),
    'searchBasic',
    { stock_id: 3, basictype: 308, searchtype: 2, searchstr: '690' },
  ],
  [
    'SKUs of all stores: store 0 is not sent',
    () => server.getWareSkuList(5, 0, 0),
    'getWareSkuList',
    { ware_id: 5 },
  ],
  [
    'a price without a store: store 0 is sent',
    () => server.getWarePriceData(5, '', 0, 0, 0),
    'getWarePriceData',
    { ware_id: 5, prop_value_id: '', unitno: 0, stock_id: 0, position_id: 0 },
  ],
  [
    'a price of any store: no store is sent',
    () => server.getWarePriceData(5, '', 0),
    'getWarePriceData',
    { ware_id: 5, prop_value_id: '', unitno: 0 },
  ],
  [
    'a card in any state',
    () => server.getCardData('', 7),
    'getCardData',
    { card_id: 7, searchstr: '', checkstate: 0 },
  ],
  [
    'a payment on a separate page',
    () => server.kvsPayOrder({ type: 0, billid: 5, sumto: 9.5 }),
    'kvsPayOrder',
    { mode: 3, type: 0, billid: 5, sumto: 9.5 },
  ],
  [
    'a shipment without a remark',
    () => server.plqCenterOrderSend(5, []),
    'plqCenterOrderSend',
    { billid: 5, detail: [], express_id: 0, express_no: '' },
  ],
  [
    'the argument replaces the same field of the record',
    () => server.plqCenterGetBillList(10001, { basictype: 3, pageid: 1 }),
    'plqCenterGetBillList',
    { basictype: 10001, pageid: 1 },
  ],
])('%s', async (_, callMethod, method, data) => {
  // No reply is set here, so the function gets `undefined` and must not fail on it.
  await callMethod()
  // The rows mix queries and commands, so the calls of both mocks are joined, and the first one is
  // taken.
  const [name, record] = [sendQuery, sendCommand].flatMap((mock) => vi.mocked(mock).mock.calls)[0]
  expect(name).toBe(method)
  expect(sent(record)).toEqual(data)
})

test('methods for users without a sign-in send no token', async () => {
  vi.mocked(request).mockResolvedValue({})
  await server.tenantOperatorCheck('13800138000', '1234')
  // Here the second argument is the whole request, not just its data. `toEqual` fails on an extra
  // field that has a value, such as a token.
  expect(vi.mocked(request).mock.calls[0][1]).toEqual({
    app_id: 23,
    method: 'tenantOperatorCheck',
    data: { mobile: '13800138000', code: '1234' },
  })
})

test.each([
  [2014, [4], ['rightpoint']],
  [2014, [7, 8], ['rightgroompoint', 'rightconsumegroompoint']],
  [2014, [9, 10], []],
  [308, [1], []],
])('records of type %i with the rights %j get the flags %j', async (type, rights, flags) => {
  const record = { id: 1, name: '金卡', right: rights.map((righttype) => ({ righttype })) }
  // The reply holds a copy, so flags added to it in place do not reach `record`, from which the
  // expected value is built.
  vi.mocked(sendQuery).mockResolvedValue({ detail: [{ ...record }], foot: {} })
  const { detail } = await server.getBasicList(type, 0)
  // The rights 7 and 8 expect `rightgroompoint: true` and `rightconsumegroompoint: true` beside
  // the original fields.
  expect(detail).toEqual([{ ...record, ...Object.fromEntries(flags.map((flag) => [flag, true])) }])
})

test('log entries get readable names; a log without entries stays unchanged', async () => {
  const entry = { creatortype: 1, actiontype: 18, point: -300 }
  vi.mocked(sendQuery)
    .mockResolvedValueOnce({ detail: [{ ...entry }] })
    .mockResolvedValueOnce({})
  expect(await server.getCardPointChangeList({})).toEqual({
    detail: [
      { ...entry, creatortypename: '客户', actiontypename: '积分兑换', content: '积分:-300' },
    ],
  })
  // The second reply has no `detail`, and no empty list may be added.
  expect(await server.getCardPointChangeList({})).toEqual({})
})

test('classes are sorted like their tree', async () => {
  const assign = [
    { id: 2, parent_id: 1 },
    { id: 1, parent_id: 0 },
    { id: 3, parent_id: 0 },
    { id: 4, parent_id: 9 },
  ]
  vi.mocked(sendQuery).mockResolvedValue({ assign })
  // 1 comes before its child 2, then 3 follows. 4 is left out, because its parent 9 is not in the
  // list.
  expect((await server.getListPlug(10100))?.assign?.map(({ id }) => id)).toEqual([1, 2, 3])
})
