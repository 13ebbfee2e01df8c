import { getBasicAction, pickFromList, runAction } from '@/actions'
import { getClientPayModeName, getPayAccountType } from '@/trade'
import { openPage } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { S2S } from '@/core/comDriver'
import {
  ACTION_ACCOUNT_LIST,
  ACTION_BRANCH_LIST,
  ACTION_EXPRESS_LIST,
  ACTION_PERSON_LIST,
  ACTION_STOCK_LIST,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_EXPRESS,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_PROVIDER,
  KVS_BASICTYPE_STOCK,
} from '@/core/constants'
import type { PageParam } from '@/core/pages'
import type { ClientLinker } from '@/core/session'
import { messageOf } from '@/core/http'
import { getNumber } from '@/server'
import type { Basic } from '@/server/contract'
import { partnerPhrase, anyPartnerPhrase, type BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'
import type { BillControl } from './BillState'
import { addressLine } from './keyRules'
import { calcDiscount } from './discounts'
import { updatePricesForCustomer } from './rows/edit'
import type { GoodsGrid } from './rows/grids'
import { fieldsForNewBillStore } from './rows/pickedFields'

/** The list page from which the value of each head field is picked. */
const pickers: Partial<Record<BillKey, (bill: BaseBill) => [action: number, param?: PageParam]>> = {
  customer: (bill) => bill.partnerListAction,
  provider: (bill) => bill.partnerListAction,
  person: () => [ACTION_PERSON_LIST],
  branch: () => [ACTION_BRANCH_LIST],
  stock_in: () => [ACTION_STOCK_LIST],
  stock_out: () => [ACTION_STOCK_LIST],
  express: () => [ACTION_EXPRESS_LIST],
  express_account: ({ billtype }) => [
    ACTION_ACCOUNT_LIST,
    { accounttype: getPayAccountType(billtype, 'express_account') },
  ],
}

/** Lets the user pick the value of a head field. For the bill number, the next free one is loaded instead. */
export async function onBasicSelect(bill: BaseBill, key: BillKey) {
  if (!bill.canUse(key)) return
  if (key === 'number') return loadNextNumber(bill)
  if (key === 'receive') return pickAddress(bill)
  const picker = pickers[key]?.(bill)
  if (!picker) return
  const [action, param] = picker
  const [picked] = await pickFromList<Basic>(action, param)
  if (picked) onBasicSelected(bill, key, picked)
}

export const btnCustomerClick = (bill: BaseBill) => onBasicSelect(bill, 'customer')

/** The type of record that each head field refers to. */
const basicTypes: Partial<Record<BillKey, number>> = {
  provider: KVS_BASICTYPE_PROVIDER,
  customer: KVS_BASICTYPE_CUSTOMER,
  person: KVS_BASICTYPE_PERSON,
  branch: KVS_BASICTYPE_BRANCH,
  stock_in: KVS_BASICTYPE_STOCK,
  stock_out: KVS_BASICTYPE_STOCK,
  express: KVS_BASICTYPE_EXPRESS,
}

/** Opens the record in a head field for editing, or a form for a new record if none is chosen. */
export async function onLabelClick(bill: BaseBill, key: BillKey) {
  const basictype = bill.has(key) ? basicTypes[key] : undefined
  if (!basictype) return
  const basicid = bill.controls[key].value?.id
  await runAction(getBasicAction(basictype, basicid ? 'edit' : 'add'), { basicid })
}

/** Sets a head field to the picked record, and updates everything on the bill that depends on it. */
export function onBasicSelected(bill: BaseBill, key: BillKey, picked: Basic) {
  const control = bill.controls[key]
  const oldName = control.text
  const oldId = control.value?.id ?? 0
  control.text = S2S(picked.name)
  control.value = picked

  if (key === 'customer' || key === 'provider') renamePartnerInSummary(bill, oldName)
  if (key === 'customer' && oldId !== picked.id) {
    setReceiveAddress(bill)
    void updatePricesForCustomer(bill)
  }
  if (key === 'stock_in' || key === 'stock_out') moveRowsToStore(bill, key, oldId, picked)
  onBasicSelectAfter(bill, key)
}

/** Replaces the name of the previous partner in the summary. If the summary names no partner, it stays as it is. */
function renamePartnerInSummary({ controls, partnerControl }: BaseBill, oldName: string) {
  if (!oldName) return
  const { summary } = controls
  const oldPhrase = partnerPhrase(oldName)
  // The partner may have been renamed since the summary was written. Then the name in the summary is replaced, whatever
  // it is.
  const replaced = summary.text.includes(oldPhrase) ? oldPhrase : anyPartnerPhrase
  summary.text = summary.text.replace(replaced, () => partnerPhrase(partnerControl.text))
}

function moveRowsToStore(
  { wares, grid }: BaseBill,
  key: 'stock_in' | 'stock_out',
  oldStoreId: number,
  store: Basic,
) {
  const side = key === 'stock_in' ? 'in' : 'out'
  for (const row of wares)
    Object.assign(row, fieldsForNewBillStore(row, side, oldStoreId, store, grid as GoodsGrid))
}

/**
 * Updates the fields that follow from the picked record. A customer determines the payment mode. A person determines the
 * department, if none is chosen yet.
 */
export function onBasicSelectAfter({ controls }: BaseBill, key: BillKey) {
  const { customer, customerpaymode, person, branch } = controls
  if (key === 'customer') customerpaymode.text = getClientPayModeName(customer.value?.paymode)
  if (key === 'person' && !branch.value) fillDepartmentFrom(person.value, branch)
}

function fillDepartmentFrom(person: Basic | undefined, branch: BillControl) {
  if (!person?.branch_id) return
  const name = S2S(person.branch_name)
  branch.text = name
  branch.value = { id: Number(person.branch_id), name }
}

/** Opens a page with the member card of this bill. */
export function showCardInfo({ card }: BaseBill) {
  if (card?.id) void openPage('billCardShow', { card })
}

/** Loads the next free number for this kind of bill and its date. */
async function loadNextNumber({ billtype, controls, form }: BaseBill) {
  try {
    const { number, createtime } = controls
    await applyLatestResponse(
      number,
      getNumber(billtype, createtime.stamp),
      (next) => (number.text = next),
    )
  } catch (error) {
    form.showError(messageOf(error as Error))
  }
}

/** Lets the user pick one of the customer's addresses. Does nothing if no customer is chosen. */
async function pickAddress(bill: BaseBill) {
  const client_id = bill.controls.customer.value?.id
  if (!client_id) return
  const picked = await openPage('selectClientLinker', { client_id })
  const contact = picked?.data[0]
  if (contact) setReceiveAddress(bill, contact)
}

const addressFields = [
  'areacode',
  'province',
  'city',
  'county',
  'tel',
  'company',
  'linkman',
  'address',
] as const

/** Sets the delivery address to that of a customer's contact. Without a contact, the address is cleared. */
function setReceiveAddress(bill: BaseBill, contact: Partial<ClientLinker> = {}) {
  for (const field of addressFields) bill.receive[`receive${field}`] = contact[field] ?? ''
  bill.controls.receive.text = addressLine(bill.receive)
}

const keysInTotals: BillKey[] = [
  'chargesumto',
  'cutsumto',
  'discount',
  'discountsumto',
  'prefercouponsumto',
  'prefersumto',
  'paymentsumto',
  'expresssumto',
]

/** Updates the totals after an amount was typed. */
export function onBasicBlur(bill: BaseBill, key: BillKey) {
  if (!bill.loaded || !keysInTotals.includes(key)) return
  if (key === 'discountsumto') calcDiscount(bill)
  bill.calcSumTo()
}
