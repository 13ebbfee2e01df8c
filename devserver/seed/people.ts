import {
  ACTION_BILL_CENTER,
  ACTION_BILL_DRAFT,
  ACTION_CUSTOMER_LIST,
  ACTION_GATHER_BILL_EDIT,
  ACTION_SALE_BACK_BILL_EDIT,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BILL_LIST,
  ACTION_STOCK_WARE,
  ACTION_WARE_LIST,
} from '@/core/constants'
import type { Membership, Person } from '../world'
import { FULAI, HEXI } from './companies'
import { buyers, customers } from './customers'
import { staff } from './staff'

export const DEMO_PASSWORD = '123456'

const admin = (companyId: number): Membership => ({
  companyId,
  isadmin: true,
  limit: [],
  settings: {},
})

const member = (companyId: number, limit: Membership['limit']): Membership => ({
  companyId,
  isadmin: false,
  limit,
  settings: {},
})

/** Rights of a clerk: may see goods and stock, write sales for any customer, and see drafts in lists. */
const clerk = [
  ACTION_WARE_LIST,
  String(ACTION_STOCK_WARE),
  ACTION_CUSTOMER_LIST,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BILL_LIST,
  ACTION_BILL_DRAFT,
]

/**
 * Rights of a cashier: may also write sale returns and receipts, and see all bills in lists, but not open those
 * of other staff.
 */
const cashier = [...clerk, ACTION_SALE_BACK_BILL_EDIT, ACTION_GATHER_BILL_EDIT, ACTION_BILL_CENTER]

const person = (
  { id, name }: { id: number; name: string },
  mobile: string,
  more: Partial<Pick<Person, 'memberships' | 'customerOf'>>,
): Person => ({
  id,
  mobile,
  name,
  password: DEMO_PASSWORD,
  memberships: [],
  customerOf: [],
  ...more,
})

const worker = (who: { id: number; name: string }, mobile: string, ...memberships: Membership[]) =>
  person(who, mobile, { memberships })

const { fulai, hexi } = customers

export const createPeople = () => [
  worker(staff.wang, '13800138000', admin(FULAI), admin(HEXI)),
  worker(staff.li, '13900139000', admin(FULAI)),
  worker(staff.chen, '13700137000', member(FULAI, clerk)),
  worker(staff.zhou, '13600136000', member(FULAI, cashier)),
  person(buyers.lin, '13500135000', {
    customerOf: [{ companyId: FULAI, client_id: fulai.regular }],
  }),
  person(buyers.he, '13400134000', {
    customerOf: [{ companyId: FULAI, client_id: fulai.newcomer }],
  }),
  person(buyers.zheng, '13300133000', {
    customerOf: [
      { companyId: FULAI, client_id: fulai.both },
      { companyId: HEXI, client_id: hexi.both },
    ],
  }),
]
