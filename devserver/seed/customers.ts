import {
  CLIENT_TYPE_CUSTOMER,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_CLIENT_KIND,
} from '@/core/constants'
import type { ClientLinker } from '@/core/session'
import type { Basic } from '@/server/contract'
import type { Company } from '../world'
import { createRecord } from './records'

/** Customers who order for themselves, by company; see who signs in as them in `people.ts`. */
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
  const grade = records[KVS_BASICTYPE_CLIENT_KIND][kind]
  const clients = records[KVS_BASICTYPE_CLIENT]
  const client: Basic = {
    ...createRecord(KVS_BASICTYPE_CLIENT, id, name, clients.length),
    clienttype: CLIENT_TYPE_CUSTOMER,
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

/** A customer with a history, and one without any. */
export function addFulaiCustomers(company: Company) {
  const { regular, newcomer, both } = customers.fulai
  addClient(company, regular, '阳光小区便利店', '13500135000', 2, [
    { ...address(579_101, '林晓梅', '13500135000', '五四路 18 号'), ismain: 1 },
    {
      ...address(579_102, '林大海', '13500135001', '湖东路 66 号仓库'),
      areacode: '350103',
      county: '台江区',
    },
  ])
  addClient(company, newcomer, '转角奶茶店', '13400134000', 0)
  addClient(company, both, '城南餐饮连锁', '13300133000', 1, [
    address(579_103, '郑国强', '13300133000', '六一南路 9 号'),
  ])
}

export function addHexiCustomers(company: Company) {
  addClient(company, customers.hexi.both, '城南餐饮连锁', '13300133000', 1)
}
