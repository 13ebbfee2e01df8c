/*
 * Sends records through `parseResponse` and checks which fields change their type. The field name
 * and the form of the text both decide.
 */
import { expect, test } from 'vitest'
import { parseResponse } from './parseResponse'

/**
 * The records become JSON text first, because the conversion happens while `JSON.parse` reads it.
 */
const read = (record: object) => parseResponse(JSON.stringify(record))

// `toStrictEqual` tells a missing field from one that is undefined, which the null case needs.
// `waretype` ends like a number field but is listed as text. '007' stays text for its leading
// zero, and the 17-digit id because at most 15 digits before the point are converted, which keeps
// ids from being rounded.
test.each([
  [
    'ids and flags of 0 become numbers',
    { stock_id: '0', useprop: '0' },
    { stock_id: 0, useprop: 0 },
  ],
  [
    'amounts and times become numbers',
    { sumto: '12.50', createtime: '1700000000' },
    { sumto: 12.5, createtime: 1700000000 },
  ],
  [
    'accounts, flags and limits become numbers',
    { ACCOUNT_CASH_ID: '1', has_code: '0', getover: '0', orderlimit: '0' },
    { ACCOUNT_CASH_ID: 1, has_code: 0, getover: 0, orderlimit: 0 },
  ],
  [
    'fields of nested records are converted too',
    { list: { detail: [{ id: '7' }] } },
    { list: { detail: [{ id: 7 }] } },
  ],
  [
    'combined ids stay text',
    { prop_value_id: '3', batch_id: '12' },
    { prop_value_id: '3', batch_id: '12' },
  ],
  [
    'a combined id with a single part becomes text, 0 becomes the empty text',
    [{ prop_value_id: 3 }, { prop_value_id: 0 }],
    [{ prop_value_id: '3' }, { prop_value_id: '' }],
  ],
  [
    'codes, models and user names stay text',
    { code: '01', waretype: '7', username: '138' },
    { code: '01', waretype: '7', username: '138' },
  ],
  [
    'text that is not a plain number stays text',
    { id: '007', price: '', date: '2024-01-05' },
    { id: '007', price: '', date: '2024-01-05' },
  ],
  [
    'a number with too many digits stays text',
    { id: '12345678901234567' },
    { id: '12345678901234567' },
  ],
  [
    'null fields are left out, null entries of lists stay',
    { code: null, rows: [null, 1] },
    { rows: [null, 1] },
  ],
])('%s', (_, sent, expected) => expect(read(sent)).toStrictEqual(expected))
