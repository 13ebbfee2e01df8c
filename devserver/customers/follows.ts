/*
 * Keeps the goods that a customer follows as pairs of customer and ware ids in the shop's
 * `follows` list. The method puts a new pair at the front, and the source reads the list in that
 * order, so the latest follow comes first.
 */
import { Refusal } from '../refusal'
import { pageOf } from '../methods/basic'
import type { Customer, CustomerMethods, SourcesFor } from './caller'
import { wareRows, findWareOnSale } from './goods'

const isFollowOf =
  ({ client }: Customer, ware_id: number) =>
  (follow: { client_id: number; ware_id: number }) =>
    follow.client_id === client.id && follow.ware_id === Number(ware_id)

export const followSources: SourcesFor<Customer, 'followlist'> = {
  followlist(customer, param) {
    const { company, client } = customer
    // Goods no longer for sale drop out here, but their entries stay in `follows`.
    const wares = company.shop.follows
      .filter(({ client_id }) => client_id === client.id)
      .flatMap(({ ware_id }) => findWareOnSale(company, ware_id) ?? [])
    const { detail, foot } = pageOf(wares, param).list
    const rows = wareRows(customer, detail).map((ware) => ({ ...ware, ware_id: ware.id }))
    return { list: { detail: rows, foot } }
  },
}

export const followMethods: CustomerMethods = {
  plqWareFollow(customer, { ware_id, follow }) {
    const { company, client } = customer
    const { shop } = company
    if (follow && !findWareOnSale(company, ware_id)) throw new Refusal('商品已下架！')
    // Taking out the old entry first keeps a repeated follow from listing the ware twice.
    const others = shop.follows.filter((entry) => !isFollowOf(customer, ware_id)(entry))
    const entry = { client_id: client.id, ware_id: Number(ware_id) }
    shop.follows = follow ? [entry, ...others] : others
  },
}
