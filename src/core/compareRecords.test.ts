import { expect, test } from 'vitest'
import { addedEntries, hasSameContent, wereAmountsReduced, hasSentFields } from './compareRecords'

const sent = { name: '张三', tel: '', memo: null, price: '1.50', rows: [{ id: 0, tel: '139' }] }

test.each<[what: string, found: object, same: boolean]>([
  ['numbers in another format match', { name: '张三', price: 1.5, rows: [{ tel: '139' }] }, true],
  [
    'fields that the server has filled in match',
    { ...sent, code: 'KH7', rows: [{ id: 4, tel: '139' }] },
    true,
  ],
  ['an additional value does not match', { ...sent, memo: '老客户' }, false],
  ['a different value does not match', { ...sent, price: 1.6 }, false],
  ['an additional row does not match', { ...sent, rows: [{ tel: '139' }, { tel: '138' }] }, false],
  ['missing rows do not match', { ...sent, rows: [] }, false],
])('hasSameContent: %s', (_, found, same) => {
  expect(hasSameContent(found, sent, ['id', 'code'])).toBe(same)
})

test.each<[what: string, found: object, same: boolean]>([
  [
    'additional fields are ignored',
    { ...sent, id: 4, memo: '', rows: [{ tel: '139', name: '李四' }] },
    true,
  ],
  ['a field that was sent empty must be empty', { ...sent, memo: '老客户' }, false],
  ['an additional row is not ignored', { ...sent, rows: [{ tel: '139' }, { tel: '138' }] }, false],
])('hasSentFields: %s', (_, found, same) => {
  expect(hasSentFields(found, sent)).toBe(same)
})

test('different texts do not match, even if they stand for the same number', () => {
  expect(hasSameContent({ code: '7' }, { code: '007' })).toBe(false)
})

test('entries of the earlier list are not added ones', () => {
  expect(addedEntries([{ id: 1 }, { id: '2' }], [{ id: 2 }, { id: 3 }])).toEqual([{ id: 3 }])
  expect(addedEntries(undefined, undefined)).toEqual([])
})

test.each<[string, number[], boolean | 'unsure']>([
  ['exactly what was sent', [0.2, 3], true],
  ['nothing', [0.3, 5], false],
  ['less', [0.2, 4], false],
  ['more', [0.1, 3], 'unsure'],
])('amounts have decreased by %s', (_, now, isDone) => {
  expect(wereAmountsReduced([0.1, 2], [0.3, 5], now)).toBe(isDone)
})
