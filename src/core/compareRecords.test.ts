import { expect, test } from 'vitest'
import { addedEntries, matches, isReducedBy, contains } from './compareRecords'

const sent = { name: '张三', tel: '', memo: null, price: '1.50', rows: [{ id: 0, tel: '139' }] }

test.each<[what: string, found: object, same: boolean]>([
  ['the same, as the server writes it', { name: '张三', price: 1.5, rows: [{ tel: '139' }] }, true],
  ['with what the server fills in', { ...sent, code: 'KH7', rows: [{ id: 4, tel: '139' }] }, true],
  ['with a field more', { ...sent, memo: '老客户' }, false],
  ['with another field', { ...sent, price: 1.6 }, false],
  ['with a row more', { ...sent, rows: [{ tel: '139' }, { tel: '138' }] }, false],
  ['without its rows', { ...sent, rows: [] }, false],
])('a record that was sent is found %s', (_, found, same) => {
  expect(matches(found, sent, ['id', 'code'])).toBe(same)
})

test.each<[what: string, found: object, same: boolean]>([
  ['that tells more', { ...sent, id: 4, memo: '', rows: [{ tel: '139', name: '李四' }] }, true],
  ['that tells more of what was left empty', { ...sent, memo: '老客户' }, false],
  ['with a row more', { ...sent, rows: [{ tel: '139' }, { tel: '138' }] }, false],
])('what was sent is found in a record %s', (_, found, same) => {
  expect(contains(found, sent)).toBe(same)
})

test('texts that look like one number are not the same', () => {
  expect(matches({ code: '7' }, { code: '007' })).toBe(false)
})

test('what was there before is not new', () => {
  expect(addedEntries([{ id: 1 }, { id: '2' }], [{ id: 2 }, { id: 3 }])).toEqual([{ id: 3 }])
  expect(addedEntries(undefined, undefined)).toEqual([])
})

test.each<[string, number[], boolean | 'unsure']>([
  ['just that', [0.2, 3], true],
  ['nothing', [0.3, 5], false],
  ['less', [0.2, 4], false],
  ['more', [0.1, 3], 'unsure'],
])('what was left has shrunk by %s', (_, now, isDone) => {
  expect(isReducedBy([0.1, 2], [0.3, 5], now)).toBe(isDone)
})
