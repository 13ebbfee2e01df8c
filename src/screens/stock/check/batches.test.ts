import { expect, test } from 'vitest'
import { countFromBatches, hasDuplicates, batchRowsOf } from './batches'

test.each([
  ['two that name nothing', [{ quantity: 1 }, { blocknumber: '', quantity: 2 }], false],
  ['one number on two days', [{ blocknumber: 'A', productdate: 1 }, { blocknumber: 'A' }], false],
  ['an emptied number is none', [{ blocknumber: '', productdate: 1 }, { productdate: 1 }], true],
  ['all the same but the count', [{ provider_id: 1, quantity: 1 }, { provider_id: 1 }], true],
])('doubles: %s', (_, batches, doubles) => {
  expect(hasDuplicates(batches)).toBe(doubles)
})

test('what was counted counts: as a batch where it names one, else as so much of the goods', () => {
  const named = [
    { blocknumber: 'A', quantity: '2.5' },
    { blocknumber: 'B' },
    { productdate: 1, quantity: 40 },
    { provider_id: 1, quantity: '0' },
  ]
  const rest = [{ quantity: 9 }, { blocknumber: '', quantity: '1' }, { productdate: 1 }, {}]
  const before = { quantity: 7, batch: [] }
  expect(countFromBatches([...named, ...rest], before)).toEqual({ quantity: 52.5, batch: named })
  expect(
    countFromBatches([{ productdate: 1 }, { quantity: '' }, { quantity: '.' }], before),
  ).toEqual(before)
})

test('what was scanned beside the batches is there to be entered, and stays when nothing is', () => {
  const batch = [{ blocknumber: 'A', quantity: '2.5' }]
  const scanned = { quantity: 4.5, batch }
  expect(batchRowsOf(scanned)).toEqual([...batch, { quantity: 2 }])
  expect(countFromBatches(batchRowsOf(scanned), { quantity: 0, batch: [] })).toEqual(scanned)
  expect(batchRowsOf({ quantity: '', batch: [] })).toEqual([])
})
