import { getBasicAction, pickFrom, runAction } from '@/actions'
import { getClientPayModeName, getPayAccountType } from '@/trade'
import { openPage } from '@/core/appDriver'
import { takeLatest } from '@/core/concurrency'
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
import { addressLine } from './keyRules'
import { calcDiscount } from './discounts'
import { updatePricesForCustomer } from './rows/edit'
import type { GoodsGrid } from './rows/grids'
import { fieldsForNewStore } from './rows/pickedFields'

/** The picker behind a reference of the head. */
const pickers: Partial<Record<BillKey, (bill: BaseBill) => [action: number, param?: PageParam]>> = {
  customer: (bill) => bill.partnerPicker,
  provider: (bill) => bill.partnerPicker,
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

/** Lets the operator choose the record of a head cell, or fetches the next number. */
export async function onBasicSelect(bill: BaseBill, key: BillKey) {
  if (!bill.allows(key)) return
  if (key === 'number') return fetchNumber(bill)
  if (key === 'receive') return pickAddress(bill)
  const picker = pickers[key]?.(bill)
  if (!picker) return
  const [action, param] = picker
  const [picked] = await pickFrom<Basic>(action, param)
  if (picked) onBasicSelected(bill, key, picked)
}

export const btnCustomerClick = (bill: BaseBill) => onBasicSelect(bill, 'customer')

/** What the records behind the references are. */
const basicTypes: Partial<Record<BillKey, number>> = {
  provider: KVS_BASICTYPE_PROVIDER,
  customer: KVS_BASICTYPE_CUSTOMER,
  person: KVS_BASICTYPE_PERSON,
  branch: KVS_BASICTYPE_BRANCH,
  stock_in: KVS_BASICTYPE_STOCK,
  stock_out: KVS_BASICTYPE_STOCK,
  express: KVS_BASICTYPE_EXPRESS,
}

/** Opens the form of the record in a head cell, or of a new one where none is chosen. */
export async function onLabelClick(bill: BaseBill, key: BillKey) {
  const basictype = bill.has(key) && basicTypes[key]
  if (!basictype) return
  const basicid = bill.controls[key].value?.id
  await runAction(getBasicAction(basictype, basicid ? 'edit' : 'add'), { basicid })
}

export function onBasicSelected(bill: BaseBill, key: BillKey, picked: Basic) {
  const { text, value } = bill.controls[key]
  const oldId = value?.id ?? 0
  Object.assign(bill.controls[key], { text: S2S(picked.name), value: picked })
  if (key === 'customer' || key === 'provider') renamePartnerInSummary(bill, text)
  if (key === 'customer' && oldId !== picked.id) {
    setReceiveAddress(bill)
    void updatePricesForCustomer(bill)
  }
  if (key === 'stock_in' || key === 'stock_out') moveRowsToStore(bill, key, oldId, picked)
  onBasicSelectAfter(bill, key)
}

/** A summary that names who was chosen before names who is chosen now; one that names nobody stays as it is. */
function renamePartnerInSummary({ controls, partner }: BaseBill, oldName: string) {
  if (!oldName) return
  const { summary } = controls
  const oldPhrase = partnerPhrase(oldName)
  // They may have had another name when it was written.
  const replaced = summary.text.includes(oldPhrase) ? oldPhrase : anyPartnerPhrase
  summary.text = summary.text.replace(replaced, () => partnerPhrase(partner.text))
}

function moveRowsToStore(
  { wares, grid }: BaseBill,
  key: 'stock_in' | 'stock_out',
  oldStoreId: number,
  store: Basic,
) {
  const side = key === 'stock_in' ? 'in' : 'out'
  for (const row of wares)
    Object.assign(row, fieldsForNewStore(row, side, oldStoreId, store, grid as GoodsGrid))
}

/** A chosen customer shows how they pay; a chosen person brings a department where there is none. */
export function onBasicSelectAfter({ controls }: BaseBill, key: BillKey) {
  if (key === 'customer')
    controls.customerpaymode.text = getClientPayModeName(controls.customer.value?.paymode)
  const person = key === 'person' && controls.person.value
  if (person && person.branch_id && !controls.branch.value) {
    const name = S2S(person.branch_name)
    Object.assign(controls.branch, { text: name, value: { id: Number(person.branch_id), name } })
  }
}

/** Shows the member card that the bill came with. */
export function showCardInfo({ card }: BaseBill) {
  if (card?.id) void openPage('billCardShow', { card })
}

/** The server's next number for the kind and the time of the bill. */
async function fetchNumber({ billtype, controls, form }: BaseBill) {
  try {
    const { number, createtime } = controls
    await takeLatest(number, getNumber(billtype, createtime.stamp), (next) => (number.text = next))
  } catch (error) {
    form.showError(messageOf(error as Error))
  }
}

/** One of the addresses of the customer, who has to be chosen before. */
async function pickAddress(bill: BaseBill) {
  const client_id = bill.controls.customer.value?.id
  if (!client_id) return
  const linker = (await openPage('selectClientLinker', { client_id }))?.data[0]
  if (!linker) return
  setReceiveAddress(bill, linker)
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

/** Delivers to one of the customer's people, or to nobody yet. */
function setReceiveAddress(bill: BaseBill, linker: Partial<ClientLinker> = {}) {
  for (const field of addressFields) bill.receive[`receive${field}`] = linker[field] ?? ''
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

/** An amount that was typed takes the totals with it. */
export function onBasicBlur(bill: BaseBill, key: BillKey) {
  if (!bill.loaded || !keysInTotals.includes(key)) return
  if (key === 'discountsumto') calcDiscount(bill)
  bill.calcSumTo()
}
