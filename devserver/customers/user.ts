import { APP_ZRN_C_M } from '@/core/constants'
import type { Operator, SystemSettings } from '@/core/session'
import type { CheckUserResult } from '@/server/contract'
import { partnerBalances } from '../ledger'
import { appRow, companiesFor } from '../sessions'
import { companyOf, type Company, type World } from '../world'
import { addressesForCustomer } from './addresses'
import type { Customer } from './caller'

/** The company settings that customers may see. */
const publicSettings = [
  'delivery',
  'display_type',
  'express_freight_mode',
  'express_use_freight',
  'logist_freight_mode',
  'logist_use_freight',
  'order_stockware_type',
  'pay_alipay_open',
  'pay_cash_open',
  'pay_debt_open',
  'pay_transfer_open',
  'pay_wxpay_open',
  'plq_ware_style',
  'wx_app_id',
  'zero_not_order',
]

const settingsOf = ({ system }: Company): SystemSettings =>
  Object.fromEntries(
    publicSettings.flatMap((name) => (name in system ? [[name, system[name]]] : [])),
  )

const companyFacts = (company: Company): CheckUserResult => ({
  tenant: company.tenant,
  tenant_app: company.app,
  system: settingsOf(company),
})

/** The response to `checkUser` for visitors: the company that the request names. */
export function visitorUser(world: World, companyId: number): CheckUserResult {
  const company = companyOf(world, companyId)
  return company ? companyFacts(company) : {}
}

/** Money that a customer has topped up and not spent yet. */
export const balanceOf = ({ company, client }: Pick<Customer, 'company' | 'client'>) =>
  partnerBalances(company).get(client.id)?.balancesumto ?? 0

/** The signed-in customer, as `checkUser` returns them. */
const operatorOf = (customer: Customer): Operator => {
  const { world, person, client } = customer
  return {
    id: person.id,
    name: person.mobile,
    accountname: person.mobile,
    longname: person.name,
    storename: client.name,
    isadmin: 0,
    balancesumto: balanceOf(customer),
    wx_open_id: person.wx_open_id,
    mn_open_id: person.mn_open_id,
    tenant_app: companiesFor(world, person, APP_ZRN_C_M).map(appRow),
    linker: addressesForCustomer(world, client),
  }
}

/** The response to `checkUser` for signed-in customers. */
export const customerUser = (customer: Customer): CheckUserResult => ({
  ...companyFacts(customer.company),
  tenant_operator: operatorOf(customer),
})
