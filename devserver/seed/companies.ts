import { APP_KVS_ZRN_B_W } from '@/core/constants'
import type { Company } from '../world'
import { writeOddBills } from './oddBills'
import { createPromotions } from './promotions'
import { createRecords, firstRecords } from './records'
import { trade } from './trade'

const system = {
  bill_must_select_person: 0,
  bill_must_select_branch: 0,
  dhd_out_stock: 0,
  bill_over_print: 0,
}

/** Ids of a company's records begin here. */
const firstId = (id: number) => id * 10_000

/** A company as it begins: without goods, partners or trade. */
export function createCompany(id: number, name: string, app_id = APP_KVS_ZRN_B_W): Company {
  return {
    id,
    tenant: { id: id + 100, name },
    app: {
      id,
      app_name: app_id === APP_KVS_ZRN_B_W ? '澜企' : '澜存',
      app_no: String(id - 50),
      service_tel: '400-800-0000',
      app_ad: '量大从优，欢迎选购！',
    },
    app_id,
    system: { ...system },
    records: firstRecords(firstId(id)).records,
    bills: [],
    checks: [],
    numbers: new Map(),
    promotions: [],
  }
}

/** A company in the middle of its business; `every` so manieth ware of the range is sold here. */
function tradingCompany(id: number, name: string, every: number): Company {
  const records = createRecords(firstId(id), every)
  const promotions = createPromotions(records)
  const company = { ...createCompany(id, name), records, promotions }
  writeOddBills(trade(company))
  return company
}

export const FULAI = 57
export const HEXI = 58

export const createCompanies = () => [
  tradingCompany(FULAI, '福来百货商行', 1),
  tradingCompany(HEXI, '河西日用品批发', 4),
]
