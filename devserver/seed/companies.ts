/*
 * Builds the two demo companies with their records, promotions, bills and customers.
 * createTradingCompany starts from an empty company, swaps in a full set of records and then lets
 * each step write into that same object. The order matters: promotions need goods, bills need a
 * company with records, and the customers come last because their orders need the writer and their
 * coupons need the coupon kinds of the shop.
 */
import {
  APP_KVS_ZRN_B_W,
  KVS_BASICTYPE_STOCK,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import { createShop } from '../customers/shop'
import type { Company } from '../world'
import { addFulaiCustomers, addHexiCustomers } from './customers'
import { writeOddBills } from './oddBills'
import { writeOrders } from './orders'
import { createPromotions } from './promotions'
import { createRecords, firstRecords, type GoodsRange } from './records'
import { openToCustomers } from './shop'
import { writeTrade } from './trade'
import type { BillWriter } from './writer'

/**
 * createCompany copies this object, because createTradingCompany writes the default stock into
 * company.system. A shared object would pass the stock of one company on to the other.
 */
const defaultSystem = {
  bill_must_select_person: 0,
  bill_must_select_branch: 0,
  dhd_out_stock: 0,
  bill_over_print: 0,
}

/** The ids of a company's records start here. */
const firstId = (id: number) => id * 10_000

/** A new company: no goods, partners or bills. */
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
    system: { ...defaultSystem },
    pricetype: PRICE_TYPE_STEP,
    records: firstRecords(firstId(id)).records,
    bills: [],
    checks: [],
    numbers: new Map(),
    promotions: [],
    shop: createShop(),
  }
}

/** A company that has been trading for a month. */
function createTradingCompany(
  id: number,
  name: string,
  range: GoodsRange,
  addCustomers: (writer: BillWriter) => void,
): Company {
  const records = createRecords(firstId(id), range)
  const promotions = createPromotions(records)
  const company = { ...createCompany(id, name), pricetype: range.pricetype, records, promotions }
  const [main] = records[KVS_BASICTYPE_STOCK]
  Object.assign(company.system, {
    order_default_stock: main.id,
    order_default_stock_name: main.name,
  })
  const writer = writeTrade(company)
  writeOddBills(writer)
  writeOrders(writer)
  openToCustomers(company)
  addCustomers(writer)
  return company
}

/**
 * Record ids derive from these numbers: 57 * 10,000 = 570,000 is where counting starts. The fixed
 * customer ids, such as 579,001, lie in the same block, so both should change together.
 */
export const FULAI = 57
export const HEXI = 58

const priceInSteps = { every: 1, pricetype: PRICE_TYPE_STEP }
const priceByGrade = { every: 4, pricetype: PRICE_TYPE_CLIENT_KIND }

export const createCompanies = () => [
  createTradingCompany(FULAI, '福来百货商行', priceInSteps, addFulaiCustomers),
  createTradingCompany(HEXI, '河西日用品批发', priceByGrade, addHexiCustomers),
]
