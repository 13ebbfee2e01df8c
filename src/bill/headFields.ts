import { getBasicAction, pickFromList, runAction } from '@/actions'
import { getClientPayModeName, getPayAccountType } from '@/trade'
import { openPage } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { S2I, S2S } from '@/core/comDriver'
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
import type { Basic, ReceiveAddress } from '@/server/contract'
import { partnerInSummary, partnerInSummaryPattern, type BaseBill } from './BaseBill'
import type { BillKey } from './billKeys'
import type { BillControl } from './BillState'
import { addressLine } from './keyRules'
import { calcDiscount } from './discounts'
import { updatePricesForCustomer } from './rows/edit'
import type { GoodsGrid } from './rows/grids'
import { differingStores, fieldsAfterBillStoreChange } from './rows/pickedFields'

/** For each field in the head of a bill: the action (with parameters) that opens the list of possible values. */
const pickerPages: Partial<
  Record<BillKey, (bill: BaseBill) => [action: number, param?: PageParam]>
> = {
  customer: (bill) => bill.partnerListPage,
  provider: (bill) => bill.partnerListPage,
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

/**
 * Lets the user pick the value of a field in the head of the bill. The bill number is set to the next free number
 * instead.
 */
export async function onBasicSelect(bill: BaseBill, key: BillKey) {
  if (!bill.canUse(key)) return
  if (key === 'number') return loadNextBillNumber(bill)
  if (key === 'receive') return pickAddress(bill)
  const pickerPage = pickerPages[key]?.(bill)
  if (!pickerPage) return
  const [action, param] = pickerPage
  const [picked] = await pickFromList<Basic>(action, param)
  if (picked) onBasicSelected(bill, key, picked)
}

export const btnCustomerClick = (bill: BaseBill) => onBasicSelect(bill, 'customer')

/** For each field in the head of a bill: the type of record that it refers to. */
const basicTypes: Partial<Record<BillKey, number>> = {
  provider: KVS_BASICTYPE_PROVIDER,
  customer: KVS_BASICTYPE_CUSTOMER,
  person: KVS_BASICTYPE_PERSON,
  branch: KVS_BASICTYPE_BRANCH,
  stock_in: KVS_BASICTYPE_STOCK,
  stock_out: KVS_BASICTYPE_STOCK,
  express: KVS_BASICTYPE_EXPRESS,
}

/** Opens the record in a field, e.g. the customer, for editing. If the field is empty, a new record can be added. */
export async function onLabelClick(bill: BaseBill, key: BillKey) {
  const basictype = bill.has(key) ? basicTypes[key] : undefined
  if (!basictype) return
  const basicid = bill.controls[key].value?.id
  await runAction(getBasicAction(basictype, basicid ? 'edit' : 'add'), { basicid })
}

/**
 * Sets a field in the head of the bill, e.g. the customer, to the record that the user has picked. Then updates
 * everything on the bill that depends on this field.
 */
export function onBasicSelected(bill: BaseBill, key: BillKey, picked: Basic) {
  const control = bill.controls[key]
  const oldName = control.text
  const oldId = control.value?.id ?? 0
  control.text = S2S(picked.name)
  control.value = picked

  if (key === 'customer' || key === 'provider') renamePartnerInSummary(bill, oldName)
  if (key === 'customer' && picked.id !== oldId) applyNewCustomer(bill)
  if (key === 'stock_in' || key === 'stock_out') moveRowsToStore(bill, key, oldId, picked)
  onBasicSelectAfter(bill, key)
}

function applyNewCustomer(bill: BaseBill) {
  const { bill: loadedBill } = bill.data
  const isLoadedCustomer = S2I(loadedBill?.client_id) === bill.controls.customer.value?.id
  // The user may have picked a wrong customer by mistake and then the right one again.
  setReceiveAddress(bill, isLoadedCustomer ? savedReceiveAddress(loadedBill!) : {})
  void updatePricesForCustomer(bill)
}

/** Replaces the old customer or supplier by the new one in the summary of the bill. */
function renamePartnerInSummary({ controls, partnerControl }: BaseBill, oldName: string) {
  if (!oldName) return
  const { summary } = controls
  const oldPhrase = partnerInSummary(oldName)
  const newPhrase = partnerInSummary(partnerControl.text)
  // The summary can contain an outdated name of the customer or supplier. Only the pattern finds such a name.
  const phraseToReplace = summary.text.includes(oldPhrase) ? oldPhrase : partnerInSummaryPattern
  // Pass a function, because `replace` gives "$" a special meaning in a replacement text.
  summary.text = summary.text.replace(phraseToReplace, () => newPhrase)
}

/**
 * Moves the rows from the old store of the bill to the new one. If a row stays in another store, as in a transfer, a
 * message tells the user.
 */
function moveRowsToStore(
  { wares, grid, controls, form }: BaseBill,
  key: 'stock_in' | 'stock_out',
  oldStoreId: number,
  store: Basic,
) {
  const side = key === 'stock_in' ? 'in' : 'out'
  for (const row of wares)
    Object.assign(row, fieldsAfterBillStoreChange(row, side, oldStoreId, store, grid as GoodsGrid))
  const isElsewhere = wares.some((row) => differingStores(row, grid as GoodsGrid, controls).length)
  if (isElsewhere) form.showTip('已添加的商品仍用原仓库，请在商品详情中修改！')
}

/**
 * Updates other fields after a record was picked for the field `key`. A customer sets the payment mode. A staff member
 * sets the department if none is chosen yet.
 */
export function onBasicSelectAfter({ controls }: BaseBill, key: BillKey) {
  const { customer, customerpaymode, person, branch } = controls
  if (key === 'customer') customerpaymode.text = getClientPayModeName(customer.value?.paymode)
  if (key === 'person' && !branch.value) fillDepartmentFrom(person.value, branch)
}

function fillDepartmentFrom(person: Basic | undefined, departmentField: BillControl) {
  if (!person?.branch_id) return
  const name = S2S(person.branch_name)
  departmentField.text = name
  departmentField.value = { id: Number(person.branch_id), name }
}

export function showCardInfo({ card }: BaseBill) {
  if (card?.id) void openPage('billCardShow', { card })
}

async function loadNextBillNumber({ billtype, controls, form }: BaseBill) {
  const { number: numberField, createtime } = controls
  const showNumber = (nextNumber: string) => {
    numberField.text = nextNumber
  }
  try {
    await applyLatestResponse(numberField, getNumber(billtype, createtime.stamp), showNumber)
  } catch (error) {
    form.showError(messageOf(error as Error))
  }
}

/** Lets the user pick one of the customer's addresses for the delivery. Does nothing if no customer is chosen. */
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

/** Copies the delivery address from a customer's contact. */
function setReceiveAddress(bill: BaseBill, contact: Partial<ClientLinker>) {
  for (const field of addressFields) bill.receive[`receive${field}`] = contact[field] ?? ''
  bill.controls.receive.text = addressLine(bill.receive)
}

/** Returns the delivery address of a loaded bill in the form of a customer's contact. */
const savedReceiveAddress = (loadedBill: ReceiveAddress): Partial<ClientLinker> =>
  Object.fromEntries(addressFields.map((field) => [field, loadedBill[`receive${field}`]]))

/** The fields with amounts that change the totals of the bill. */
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

/** Updates the totals after the user has left a field, if they depend on this field. */
export function onBasicBlur(bill: BaseBill, key: BillKey) {
  if (!bill.loaded || !keysInTotals.includes(key)) return
  if (key === 'discountsumto') calcDiscount(bill)
  bill.calcSumTo()
}
