import { S2S } from '@/core/comDriver'
import type { ClientLinker } from '@/core/session'
import type { Basic, ReceiveAddress } from '@/server/contract'
import { Refusal } from '../refusal'
import type { World } from '../world'
import type { Customer, CustomerMethods } from './caller'

const textFields = [
  'company',
  'linkman',
  'tel',
  'areacode',
  'province',
  'city',
  'county',
  'address',
] as const

/**
 * The delivery addresses of a customer. Staff can add contacts to the same list, but these get no id there, so
 * it is added here.
 */
export function addressesOf(world: World, client: Basic): ClientLinker[] {
  const list = (client.linker ??= []) as ClientLinker[]
  for (const address of list) address.id ??= world.nextId++
  return list
}

/** The addresses with only those fields that a customer may see. */
export const addressesForCustomer = (world: World, client: Basic): ClientLinker[] =>
  addressesOf(world, client).map((address) => {
    const fields = Object.fromEntries(textFields.map((field) => [field, S2S(address[field])]))
    return {
      ...(fields as Record<(typeof textFields)[number], string>),
      id: address.id,
      ismain: address.ismain ? 1 : 0,
    }
  })

export function requireAddress({ world, client }: Customer, id: unknown): ClientLinker {
  const address = addressesOf(world, client).find((entry) => entry.id === Number(id))
  if (!address) throw new Refusal('收货地址不存在！')
  return address
}

/** Copies an address into the fields of a bill. Later changes to the address do not affect the bill. */
export const receiveFields = (address: ClientLinker): ReceiveAddress =>
  Object.fromEntries(textFields.map((field) => [`receive${field}`, address[field]]))

const requiredFields = ['linkman', 'tel', 'province', 'city', 'address'] as const

function markAsMain(list: ClientLinker[], main: ClientLinker) {
  for (const address of list) address.ismain = address === main ? 1 : 0
}

export const addressMethods: CustomerMethods = {
  plqSaveClientLinker(customer, { id, ismain, ...sent }) {
    const { world, client } = customer
    if (requiredFields.some((field) => !S2S(sent[field]).trim()))
      throw new Refusal('请填写完整的收货地址！')
    const list = addressesOf(world, client)
    const saved = id ? requireAddress(customer, id) : ({ id: world.nextId++ } as ClientLinker)
    for (const field of textFields) saved[field] = S2S(sent[field])
    saved.ismain = ismain ? 1 : 0
    if (!id) list.push(saved)
    if (ismain) markAsMain(list, saved)
    return saved.id
  },

  plqIsMainClientLinker(customer, { id }) {
    markAsMain(addressesOf(customer.world, customer.client), requireAddress(customer, id))
  },

  plqDeleteClientLinker(customer, { id }) {
    const address = requireAddress(customer, id)
    const list = addressesOf(customer.world, customer.client)
    customer.client.linker = list.filter((entry) => entry !== address)
  },
}
