import { expect, test } from 'vitest'
import { parseResponse } from './parseResponse'

const read = (record: object) => parseResponse(JSON.stringify(record))

test.each([
  ['no store and no SKUs', { stock_id: '0', useprop: '0' }, { stock_id: 0, useprop: 0 }],
  [
    'amounts and stamps',
    { sumto: '12.50', createtime: '1700000000' },
    { sumto: 12.5, createtime: 1700000000 },
  ],
  [
    'accounts, marks and limits',
    { ACCOUNT_CASH_ID: '1', has_code: '0', getover: '0', orderlimit: '0' },
    { ACCOUNT_CASH_ID: 1, has_code: 0, getover: 0, orderlimit: 0 },
  ],
  ['a record below', { list: { detail: [{ id: '7' }] } }, { list: { detail: [{ id: 7 }] } }],
  [
    'keys of several ids',
    { prop_value_id: '3', batch_id: '12' },
    { prop_value_id: '3', batch_id: '12' },
  ],
  [
    'a key of one id, and none',
    [{ prop_value_id: 3 }, { prop_value_id: 0 }],
    [{ prop_value_id: '3' }, { prop_value_id: '' }],
  ],
  [
    'codes, models and names',
    { code: '01', waretype: '7', username: '138' },
    { code: '01', waretype: '7', username: '138' },
  ],
  [
    'what is no plain number',
    { id: '007', price: '', date: '2024-01-05' },
    { id: '007', price: '', date: '2024-01-05' },
  ],
  ['a number too long to be one', { id: '12345678901234567' }, { id: '12345678901234567' }],
  ['members without a value', { code: null, rows: [null, 1] }, { rows: [null, 1] }],
])('%s', (_, sent, expected) => expect(read(sent)).toStrictEqual(expected))
