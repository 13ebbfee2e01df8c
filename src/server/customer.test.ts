import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { command } from '@/core/request'
import type { ClientLinker } from '@/core/session'
import { plqDeleteClientLinker, plqIsMainClientLinker, plqSaveClientLinker } from '.'

vi.mock('@/core/request', () => ({ call: vi.fn(), command: vi.fn() }))

const address = (id: number | string, ismain = 0) => ({ id, linkman: 'A', ismain }) as ClientLinker
const shown = () => lxapp.operator?.linker?.map(({ id, linkman, ismain }) => [id, linkman, ismain])

beforeEach(() => {
  vi.mocked(command).mockReset()
  lxapp.operator = { linker: [address(1, 1), address('12')] }
})

const save = (id: number | undefined, ismain: boolean, answer: number) => {
  vi.mocked(command).mockResolvedValue(answer)
  return plqSaveClientLinker(id, '', 'B', '139', '350102', '', '', '', '', ismain)
}

test.each([
  ['a new one', () => save(0, false, 57), [1, 'A', 1], ['12', 'A', 0], [57, 'B', 0]],
  ['a new default', () => save(undefined, true, 57), [1, 'A', 0], ['12', 'A', 0], [57, 'B', 1]],
  [
    'a new one that a user check has brought before',
    () => save(0, false, 12),
    [1, 'A', 1],
    [12, 'B', 0],
  ],
  ['a known one', () => save(12, false, 12), [1, 'A', 1], [12, 'B', 0]],
  ['the default, no longer', () => save(1, false, 1), [1, 'B', 0], ['12', 'A', 0]],
  ['one that is not listed', () => save(9, false, 9), [1, 'A', 1], ['12', 'A', 0]],
  ['another default', () => plqIsMainClientLinker(12), [1, 'A', 0], ['12', 'A', 1]],
  ['one fewer', () => plqDeleteClientLinker(1), ['12', 'A', 0]],
])('the addresses of the operator follow: %s', async (_, change, ...left) => {
  await change()
  expect(shown()).toEqual(left)
})

test.each([
  ['saved', () => save(0, true, 57)],
  ['made the default', () => plqIsMainClientLinker(12)],
  ['deleted', () => plqDeleteClientLinker(1)],
])(
  'an address that is %s while another customer signs in leaves theirs alone',
  async (_, change) => {
    const changing = change()
    lxapp.operator = { linker: [address(1, 1)] }
    await changing
    expect(shown()).toEqual([[1, 'A', 1]])
  },
)

test('a new address travels without an id; a refused one changes nothing', async () => {
  await save(0, false, 57)
  expect(vi.mocked(command).mock.calls[0][1]).toMatchObject({ id: undefined, linkman: 'B' })

  const before = shown()
  vi.mocked(command).mockRejectedValue(new Error('x'))
  await expect(plqDeleteClientLinker(1)).rejects.toThrow()
  expect(shown()).toEqual(before)
})

test('without a list, a first address begins one', async () => {
  lxapp.operator = {}
  await plqDeleteClientLinker(1)
  expect(shown()).toBeUndefined()
  await save(0, true, 5)
  expect(shown()).toEqual([[5, 'B', 1]])
})
