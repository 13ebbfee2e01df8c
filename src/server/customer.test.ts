/*
 * Checks that the address commands keep `lxapp.operator.linker` in step with the server. The
 * request module is mocked: a case sets the reply of `sendCommand`, runs one command and compares
 * the list, reduced to id, name and main flag. The tests share `lxapp`, so the operator is rebuilt
 * before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { sendCommand } from '@/core/request'
import type { ClientLinker } from '@/core/session'
import { plqDeleteClientLinker, plqIsMainClientLinker, plqSaveClientLinker } from '.'

vi.mock('@/core/request', () => ({ sendQuery: vi.fn(), sendCommand: vi.fn() }))

const address = (id: number | string, ismain = 0) => ({ id, linkman: 'A', ismain }) as ClientLinker
/**
 * Gives `undefined` if there is no list, which keeps that case apart from an empty list.
 */
const addressList = () =>
  lxapp.operator?.linker?.map(({ id, linkman, ismain }) => [id, linkman, ismain])

beforeEach(() => {
  vi.mocked(sendCommand).mockReset()
  // The second id is text, so the cases that pass the number 12 succeed only if ids are compared
  // as text.
  lxapp.operator = { linker: [address(1, 1), address('12')] }
})

const save = (id: number | undefined, ismain: boolean, savedId: number) => {
  vi.mocked(sendCommand).mockResolvedValue(savedId)
  return plqSaveClientLinker(id, '', 'B', '139', '350102', '', '', '', '', ismain)
}

test.each([
  ['a new address', () => save(0, false, 57), [1, 'A', 1], ['12', 'A', 0], [57, 'B', 0]],
  [
    'a new default address',
    () => save(undefined, true, 57),
    [1, 'A', 0],
    ['12', 'A', 0],
    [57, 'B', 1],
  ],
  [
    'a new address that a user check has already added',
    () => save(0, false, 12),
    [1, 'A', 1],
    [12, 'B', 0],
  ],
  ['a changed address', () => save(12, false, 12), [1, 'A', 1], [12, 'B', 0]],
  [
    'the default address, which no longer is the default',
    () => save(1, false, 1),
    [1, 'B', 0],
    ['12', 'A', 0],
  ],
  ['an address that is not in the list', () => save(9, false, 9), [1, 'A', 1], ['12', 'A', 0]],
  ['another default address', () => plqIsMainClientLinker(12), [1, 'A', 0], ['12', 'A', 1]],
  ['a deleted address', () => plqDeleteClientLinker(1), ['12', 'A', 0]],
])('the address list of the operator is updated after %s', async (_, change, ...expected) => {
  await change()
  expect(addressList()).toEqual(expected)
})

test.each([
  ['saved', () => save(0, true, 57)],
  ['made the default', () => plqIsMainClientLinker(12)],
  ['deleted', () => plqDeleteClientLinker(1)],
])(
  'an address that is %s while another customer signs in does not change their list',
  async (_, change) => {
    // Not awaited yet: the command has already read `lxapp.operator`, so the swap below falls
    // between request and response. The new customer's address also has the id 1, so deleting from
    // the wrong list would empty it.
    const changing = change()
    lxapp.operator = { linker: [address(1, 1)] }
    await changing
    expect(addressList()).toEqual([[1, 'A', 1]])
  },
)

test('a new address is sent without an id; a refused command changes nothing', async () => {
  await save(0, false, 57)
  // The id 0 has become `undefined`, which JSON leaves out.
  expect(vi.mocked(sendCommand).mock.calls[0][1]).toMatchObject({ id: undefined, linkman: 'B' })

  const before = addressList()
  vi.mocked(sendCommand).mockRejectedValue(new Error('x'))
  await expect(plqDeleteClientLinker(1)).rejects.toThrow()
  expect(addressList()).toEqual(before)
})

test('the first address creates the list', async () => {
  lxapp.operator = {}
  // Deleting without a list must not create one; only the save below does.
  await plqDeleteClientLinker(1)
  expect(addressList()).toBeUndefined()
  await save(0, true, 5)
  expect(addressList()).toEqual([[5, 'B', 1]])
})
