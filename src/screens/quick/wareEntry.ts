import { reactive } from 'vue'
import { getCartPrice } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_INPUT } from '@/core/constants'
import type { CartChange, CartItem, CartProp } from '@/data'
import { stepQuantity, applyKey } from '@/kit/keypad'
import {
  chooseValue,
  getPriceData,
  getStockQuantity,
  keepFirstSelected,
  skuKeys,
  type ChosenWare,
} from '../goods/skus'

/** What is entered of one SKU, or of a ware without; quantity, stock and price are those of its unit. */
interface SkuLine extends Pick<CartProp, 'pricetype' | 'pricedetail'> {
  prop_value_id: string
  prop_value_name: string
  unitno: number
  stockquantity: number
  quantity: number
  clientprice: number
}

/** A quantity to type: of one value of the last property, or under id 0 of all of them. */
interface InputRow {
  id: number
  name: string
  /** As typed so far. */
  quantity: number | string
  stockquantity: number
  unitname: string
}

type Quantity = number | string

const isPriceTyped = ({ pricetype }: SkuLine) => pricetype === PRICE_TYPE_INPUT

/** Whether a SKU costs what is shown of the choice: a price that was typed, or any where it has none itself. */
const takesShownPrice = (line: SkuLine, shown: SkuLine) =>
  line.unitno === shown.unitno && !isPriceTyped(line) && (isPriceTyped(shown) || !line.clientprice)

/** What its quantity costs apiece. */
const unitPriceOf = (line: SkuLine) => getCartPrice({ ...line, price: line.clientprice })

/**
 * One ware on its way into a bill: which units and SKUs are chosen, and what is typed for them. What is
 * typed or changed concerns the SKUs of the choice; the others keep theirs.
 */
export class WareEntry {
  sku: SkuLine[] = []
  input: InputRow[] = []
  /** The field that the keypad types into: "q" and the id of a row, or "p" for the price. */
  current_input = ''
  /** The fields whose figure a key has changed since it came up. */
  _touched = new Set<string>()
  multiSelect = false
  /** The unit that is lit; none where several were entered. */
  unitno?: number = 0
  clientprice: Quantity = 0
  stockquantity = 0
  unitname = ''
  _collected?: CartItem

  constructor(
    readonly basic: ChosenWare,
    held?: CartItem,
    /** Who buys takes the price as it is. */
    readonly hasPriceField = true,
  ) {
    const self = reactive(this) as this
    self._collected = held
    self._build()
    return self
  }

  _build() {
    const { basic } = this
    for (const kind of basic.prop) if (kind.detail.length) chooseValue(kind, 0, false)

    const skus = basic.useprop ? basic.sku : [{ prop_value_id: '', prop_value_name: '' }]
    this.sku = skus.map(({ prop_value_id, prop_value_name }) => ({
      prop_value_id,
      prop_value_name,
      unitno: 0,
      stockquantity: getStockQuantity(basic, prop_value_id),
      quantity: 0,
      ...this._findPrice(prop_value_id, 0),
    }))
    this._restoreCollected()

    const last = basic.prop.at(-1)
    const row = { quantity: 0, stockquantity: 0, unitname: '' }
    if (!basic.useprop) this.input = [{ id: 0, name: '数量', ...row }]
    else if (last)
      this.input = [{ id: 0, name: last.name }, ...last.detail].map(({ id, name }) => ({
        id,
        name,
        ...row,
      }))
    this.current_input = this._inputFields()[0]
    this._showChoice()
  }

  /** Goes on from what was entered before; a unit that the ware no longer has is entered anew. */
  _restoreCollected() {
    for (const prop of this._collected?.props ?? []) {
      const { prop_value_id, unitno, quantity, price, pricetype, pricedetail } = prop
      const line = this.sku.find((sku) => sku.prop_value_id === S2S(prop_value_id))
      if (!line || (S2I(unitno) && !this._findUnit(unitno))) continue
      this._setUnit(line, S2I(unitno))
      Object.assign(line, { quantity, clientprice: S2F(price), pricetype, pricedetail })
    }
  }

  get hasProp() {
    return !!this.basic.useprop && this.basic.prop.length > 0
  }

  _findUnit(unitno: number) {
    return this.basic.unit.find((unit) => S2I(unit.unitno) === S2I(unitno))
  }

  _unitRate(unitno: number) {
    return (unitno && S2F(this._findUnit(unitno)?.unitrate)) || 1
  }

  _unitName(unitno: number) {
    return S2S((unitno ? this._findUnit(unitno) : this.basic)?.unitname)
  }

  _findPrice(key: string, unitno: number) {
    const { clientprice, pricetype, pricedetail } = getPriceData(this.basic, key, unitno) ?? {}
    return { clientprice: S2F(clientprice), pricetype, pricedetail }
  }

  _setUnit(line: SkuLine, unitno: number) {
    line.stockquantity *= this._unitRate(line.unitno) / this._unitRate(unitno)
    line.unitno = unitno
  }

  /** The keys that the choice stands for: every value of the last property belongs to it. */
  getSelectSkus(): string[] {
    const { useprop, prop } = this.basic
    if (!useprop) return ['']
    const kinds = prop.map(({ detail }, place) =>
      detail.filter(({ selected }) => selected || place === prop.length - 1).map(({ id }) => id),
    )
    return skuKeys(kinds)
  }

  /** The lines of the choice, of one value of the last property or all; none where there is no such SKU. */
  _findLines(id = 0): (SkuLine | undefined)[] {
    return this.getSelectSkus()
      .filter((key) => !id || key.split(',').includes(`${id}`))
      .map((key) => this.sku.find((line) => line.prop_value_id === key))
  }

  /** The SKUs of the choice, or of one value of the last property, that there are. */
  _chosenLines(id = 0) {
    return this._findLines(id).filter((line) => !!line)
  }

  _inputFields() {
    const quantities = this.input.map(({ id }) => `q${id}`)
    return this.hasPriceField ? [...quantities, 'p'] : quantities
  }

  /** Shows what the choice holds. */
  calcInput() {
    const { useprop } = this.basic
    this._touched.clear()
    for (const row of this.input) {
      const line = useprop && !row.id ? undefined : this._findLines(row.id)[0]
      row.quantity = line?.quantity ?? 0
      row.stockquantity = line?.stockquantity ?? 0
      row.unitname = this._unitName(line?.unitno ?? 0)
    }
    const [first] = this._findLines()
    this.clientprice = first?.clientprice ?? 0
    this.stockquantity = first?.stockquantity ?? 0
    this.unitname = this._unitName(first?.unitno ?? 0)
  }

  unitClick(unitno: number) {
    this.unitno = unitno
    this._switchToUnit(unitno, this._chosenLines())
    this.calcInput()
  }

  /** The number typed stays as it is; the price is looked up. */
  _changeUnitAndReprice(line: SkuLine, unitno: number) {
    this._setUnit(line, unitno)
    const newPrice = this._findPrice(line.prop_value_id, unitno)
    Object.assign(line, newPrice, { clientprice: unitPriceOf({ ...line, ...newPrice }) })
  }

  /** Has SKUs entered in a unit; where that stays, a typed price stays. */
  _switchToUnit(unitno: number, lines: SkuLine[]) {
    for (const line of lines) if (line.unitno !== unitno) this._changeUnitAndReprice(line, unitno)
  }

  propClick(kind: number, value: number) {
    chooseValue(this.basic.prop[kind], value, this.multiSelect)
    this._showChoice()
  }

  multiSelectChange() {
    this.multiSelect = !this.multiSelect
    if (!this.multiSelect) keepFirstSelected(this.basic.prop)
    this._showChoice()
  }

  /** What of the choice has a quantity lights its unit up, and all else goes over to that, or to the one that is lit. */
  _showChoice() {
    const lines = this._chosenLines()
    const units = new Set(lines.filter(({ quantity }) => quantity).map(({ unitno }) => unitno))
    const unitno = [...units][0] ?? this.unitno ?? lines[0]?.unitno ?? 0
    this.unitno = units.size > 1 ? undefined : unitno
    const others = lines.filter(({ quantity }) => !quantity)
    this._switchToUnit(unitno, others)
    this.calcInput()
  }

  next() {
    const fields = this._inputFields()
    this.current_input = fields[(fields.indexOf(this.current_input) + 1) % fields.length]
  }

  /** Whether a field's figure came up by itself: the first digit replaces it. */
  isUntouched(field: string) {
    return !this._touched.has(field)
  }

  /** A key of the keypad goes into the current field. */
  type(key: string) {
    const isFirstKey = this.isUntouched(this.current_input)
    if (this.current_input === 'p') {
      this._touched.add('p')
      this.clientprice = applyKey(`${this.clientprice}`, key, isFirstKey)
      const typedPrice = { clientprice: S2F(this.clientprice), pricetype: PRICE_TYPE_INPUT }
      const lines = this._chosenLines()
      // It is that of the unit that is seen.
      for (const line of lines) if (line.unitno === lines[0].unitno) Object.assign(line, typedPrice)
      return
    }
    const row = this.input.find(({ id }) => `q${id}` === this.current_input)!
    const text = applyKey(`${row.quantity}`, key, isFirstKey)
    // It is in the unit that is seen.
    const lines = this._chosenLines(row.id)
    this._switchToUnit(lines[0]?.unitno ?? 0, lines)
    this._changeQuantity(row, () => text)
  }

  /** One more or one less, of each SKU from its own quantity. */
  step(row: InputRow, by: number) {
    this._changeQuantity(row, (quantity) => stepQuantity(quantity, by))
  }

  /** A quantity goes to its SKUs and leaves each its own price; one in steps follows it. */
  _changeQuantity(changedRow: InputRow, change: (quantity: Quantity) => Quantity) {
    const [shown] = this._findLines()
    for (const row of changedRow.id ? [changedRow] : this.input) {
      row.quantity = change(row.quantity)
      // What the row of all values sets came up by itself in the others.
      this._touched.delete(`q${row.id}`)
      if (this.basic.useprop && !row.id) continue
      for (const line of this._chosenLines(row.id)) {
        line.quantity = S2F(change(line.quantity))
        if (shown && takesShownPrice(line, shown)) {
          const { clientprice, pricetype, pricedetail } = shown
          Object.assign(line, { clientprice, pricetype, pricedetail })
        }
        line.clientprice = unitPriceOf(line)
      }
    }
    // Once one value has a figure of its own, the next digit replaces that of all.
    if (changedRow.id) this._touched.delete('q0')
    this._touched.add(`q${changedRow.id}`)
    this.clientprice = shown?.clientprice ?? this.clientprice
  }

  /** Whether nothing is collected of the ware, and nothing was. */
  get isEmpty() {
    return !this._collected && this.sku.every(({ quantity }) => !quantity)
  }

  /** All SKUs as they are to be collected, and with nothing those that the ware no longer has. */
  get changes(): CartChange[] {
    const { id, name, minorder, handorder } = this.basic
    const ware = { id, name, minorder, handorder }
    const keys = this.sku.map(({ prop_value_id }) => prop_value_id)
    const removedProps = (this._collected?.props ?? []).filter(
      (prop) => !keys.includes(S2S(prop.prop_value_id)),
    )
    const props = this.sku.map((line) => ({
      prop_value_id: line.prop_value_id,
      prop_value_name: line.prop_value_name,
      quantity: line.quantity,
      unitno: line.unitno,
      unitrate: this._unitRate(line.unitno),
      price: line.clientprice,
      pricetype: line.pricetype,
      pricedetail: line.pricedetail,
      selected: line.quantity ? 1 : 0,
    }))
    return [...removedProps.map((prop) => ({ ...prop, quantity: 0 })), ...props].map((prop) => ({
      ware,
      prop,
    }))
  }
}
