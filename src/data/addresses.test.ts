/*
 * Changes the cached addresses while `askAddresses` waits for a mocked response, then checks which
 * list is left.
 */
import { expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import type { ClientLinker } from '@/core/session'
import { checkUser } from '@/server'
import { askAddresses } from '.'

vi.mock('@/server', () => ({ checkUser: vi.fn() }))

const at = (address: string) => ({ id: 1, address }) as ClientLinker

test.each([
  ['another phone has changed it before', () => {}, [at('新街')]],
  [
    'it is deleted here while the addresses are loading',
    (linker: ClientLinker[]) => linker.pop(),
    [],
  ],
])('the latest change of an address counts: %s', async (_, change, left) => {
  const linker = [at('老街')]
  lxapp.operator = { linker }
  vi.mocked(checkUser).mockResolvedValue({ tenant_operator: { linker: [at('新街')] } })
  const asked = askAddresses()
  // `askAddresses` has run up to its first `await`, so its snapshot still holds '老街'. Before that
  // call, the deletion would go unnoticed.
  change(linker)
  await asked
  expect(lxapp.operator.linker).toEqual(left)
})
