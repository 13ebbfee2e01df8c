import {
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BILL_LIST,
  ACTION_STOCK_WARE,
  ACTION_WARE_LIST,
} from '@/core/constants'
import type { Membership, Person } from '../world'
import { FULAI, HEXI } from './companies'

export const DEMO_PASSWORD = '123456'

const admin = (app: number): Membership => ({ app, isadmin: true, limit: [], settings: {} })

/** May look at goods and stock, and write sales. */
const clerk = (app: number): Membership => ({
  app,
  isadmin: false,
  limit: [
    ACTION_WARE_LIST,
    String(ACTION_STOCK_WARE),
    ACTION_SALE_BILL_EDIT,
    ACTION_SALE_BILL_LIST,
  ],
  settings: {},
})

const person = (
  id: number,
  mobile: string,
  name: string,
  ...memberships: Membership[]
): Person => ({
  id,
  mobile,
  name,
  password: DEMO_PASSWORD,
  memberships,
})

export const createPeople = () => [
  person(345, '13800138000', '王芳', admin(FULAI), admin(HEXI)),
  person(346, '13900139000', '李建国', admin(FULAI)),
  person(347, '13700137000', '陈小明', clerk(FULAI)),
]
