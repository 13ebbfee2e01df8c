/*
 * Adds customer records with fixed ids to a company and, for one of them, also favourites, orders
 * and cards. The same ids and people are used to create the logins, which refer to a customer by
 * company and id, so a record and its login must agree. addClient has to run before the other
 * steps, since they use the client it returns or its id.
 */
import * as c from '@/core/constants'
import type { ClientLinker } from '@/core/session'
import type { WarePrice } from '@/trade'
import type { Basic } from '@/server/contract'
import { createRecord } from '../records'
import type { Company } from '../world'
import { giveCards } from './customerCards'
import { writeCustomerOrders } from './customerOrders'
import type { BillWriter } from './writer'

/** The people who sign in as customers. */
export const buyers = {
  lin: { id: 901, name: '林晓梅' },
  he: { id: 902, name: '何小雨' },
  zheng: { id: 903, name: '郑国强' },
}

/** The customer records that people can sign in for, by company. */
export const customers = {
  fulai: { regular: 579_001, newcomer: 579_002, both: 579_003 },
  hexi: { both: 589_001 },
}

const address = (id: number, linkman: string, tel: string, street: string): ClientLinker => ({
  id,
  company: '',
  linkman,
  tel,
  areacode: '350102',
  province: '福建省',
  city: '福州市',
  county: '鼓楼区',
  address: street,
  ismain: 0,
})

function addClient(
  { records }: Company,
  id: number,
  name: string,
  tel: string,
  kind: number,
  linker: ClientLinker[] = [],
) {
  // The parameter is a place in the list of customer grades, not an id. A place beyond the end
  // would make the reads of grade.id below throw.
  const grade = records[c.KVS_BASICTYPE_CLIENT_KIND][kind]
  const clients = records[c.KVS_BASICTYPE_CLIENT]
  const client: Basic = {
    ...createRecord(c.KVS_BASICTYPE_CLIENT, id, name, clients.length),
    clienttype: c.CLIENT_TYPE_CUSTOMER,
    linkman: linker[0]?.linkman ?? '',
    tel,
    linker,
    client_kind_id: grade.id,
    client_kind_name: grade.name,
    paymode: 0,
  }
  clients.push(client)
  return client
}

/** Adds a customer with many orders, one without any, and one who also buys from the other company. */
export function addFulaiCustomers(writer: BillWriter) {
  const { company } = writer
  const { regular, newcomer, both } = customers.fulai
  // writeCustomerOrders puts the first of these addresses on each order, so this customer must
  // have one.
  const client = addClient(company, regular, '阳光小区便利店', '13500135000', 2, [
    { ...address(579_101, '林晓梅', '13500135000', '五四路 18 号'), ismain: 1 },
    {
      ...address(579_102, '林大海', '13500135001', '湖东路 66 号仓库'),
      areacode: '350103',
      county: '台江区',
    },
  ])
  followGoods(company, regular)
  writeCustomerOrders(writer, client, buyers.lin)
  giveCards(company, client, buyers.lin)
  addClient(company, newcomer, '转角奶茶店', '13400134000', 0)
  addClient(company, both, '城南餐饮连锁', '13300133000', 1, [
    address(579_103, '郑国强', '13300133000', '六一南路 9 号'),
  ])
}

/** Adds favourites of a customer, among them goods with SKUs, with several units and with quantity prices. */
function followGoods({ records, shop }: Company, client_id: number) {
  const wares = records[c.KVS_BASICTYPE_WARE].filter(({ isstop }) => !isstop)
  // One example of each special kind, or undefined if there is none. The unit list leaves out the
  // base unit, so more than one entry means at least three units.
  const special = [
    wares.find(({ useprop }) => useprop),
    wares.find(({ unit }) => (unit as Basic[]).length > 1),
    wares.find(({ price }) =>
      (price as WarePrice[]).some((row) => row.pricetype === c.PRICE_TYPE_STEP),
    ),
  ]
  // The Set drops goods that are both special and among the first four, and the check skips
  // lookups without a match. The result is seven favourites at most.
  for (const ware of new Set([...wares.slice(0, 4), ...special]))
    if (ware) shop.follows.push({ client_id, ware_id: ware.id })
}

export function addHexiCustomers({ company }: BillWriter) {
  // The same buyer has a separate record in each company, so this id differs from the one in
  // addFulaiCustomers.
  addClient(company, customers.hexi.both, '城南餐饮连锁', '13300133000', 1)
}
