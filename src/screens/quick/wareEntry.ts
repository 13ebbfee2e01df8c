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

/**
 * The input for one SKU, or for the whole ware if it has no SKUs. Quantity, stock and price are per unit `unitno`.
 */
interface SkuLine extends Pick<CartProp, 'pricetype' | 'pricedetail'> {
  prop_value_id: string
  prop_value_name: string
  unitno: number
  stockquantity: number
  quantity: number
  clientprice: number
}

/**
 * A quantity field for one value of the last property, such as size M. The field with id 0 changes all values at
 * once, or belongs to a ware without SKUs.
 */
interface InputRow {
  id: number
  name: string
  /** A text while it is being typed. */
  quantity: number | string
  stockquantity: number
  unitname: string
}

type Quantity = number | string

const isPriceTyped = ({ pricetype }: SkuLine) => pricetype === PRICE_TYPE_INPUT

/** Whether a SKU takes the price from the price field: if the user typed that price, or if the SKU has none. */
const takesShownPrice = (line: SkuLine, shown: SkuLine) =>
  line.unitno === shown.unitno && !isPriceTyped(line) && (isPriceTyped(shown) || !line.clientprice)

/** The price per unit, which can depend on the quantity. */
const unitPriceOf = (line: SkuLine) => getCartPrice({ ...line, price: line.clientprice })

function updatePrice(line: SkuLine, shown?: SkuLine) {
  if (shown && takesShownPrice(line, shown)) {
    const { clientprice, pricetype, pricedetail } = shown
    Object.assign(line, { clientprice, pricetype, pricedetail })
  }
  line.clientprice = unitPriceOf(line)
}

/**
 * The input of LXFastWareSelect for one ware: chosen unit, chosen property values (such as red, size M), quantities
 * and price. Changes only affect SKUs with the chosen values; the others keep their input.
 */
export class WareEntry {
  sku: SkuLine[] = []
  input: InputRow[] = []
  /** The field that the keypad types into: "q" and the id of an input row, or "p" for the price. */
  current_input = ''
  /** The fields into which the user has typed since their number was last set by this class. */
  _touched = new Set<string>()
  multiSelect = false
  /** The highlighted unit. Undefined if the chosen SKUs were entered in different units. */
  unitno?: number = 0
  clientprice: Quantity = 0
  stockquantity = 0
  unitname = ''
  _collected?: CartItem

  constructor(
    readonly basic: ChosenWare,
    collected?: CartItem,
    /** Customers ordering for themselves cannot change the price. */
    readonly hasPriceField = true,
  ) {
    const self = reactive(this) as this
    self._collected = collected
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

    this.input = this._createInputRows()
    this.current_input = this._inputFields()[0]
    this._showChoice()
  }

  _createInputRows(): InputRow[] {
    const { useprop, prop } = this.basic
    const emptyRow = { quantity: 0, stockquantity: 0, unitname: '' }
    if (!useprop) return [{ id: 0, name: '数量', ...emptyRow }]
    const last = prop.at(-1)
    if (!last) return []
    const allValues = { id: 0, name: last.name }
    return [allValues, ...last.detail].map(({ id, name }) => ({ id, name, ...emptyRow }))
  }

  /** Restores the earlier input. SKUs whose unit no longer exists start again at 0. */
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

  /** The keys of the SKUs with the chosen property values. Of the last property, all values count as chosen. */
  getSelectSkus(): string[] {
    const { useprop, prop } = this.basic
    if (!useprop) return ['']
    const chosenIds = prop.map(({ detail }, index) => {
      const isLast = index === prop.length - 1
      const values = isLast ? detail : detail.filter(({ selected }) => selected)
      return values.map(({ id }) => id)
    })
    return skuKeys(chosenIds)
  }

  /**
   * The lines of the chosen SKUs, or only those with the value `id` of the last property. Undefined stands for a
   * combination of values that does not exist as a SKU.
   */
  _findLines(id = 0): (SkuLine | undefined)[] {
    return this.getSelectSkus()
      .filter((key) => !id || key.split(',').includes(`${id}`))
      .map((key) => this.sku.find((line) => line.prop_value_id === key))
  }

  /** The same lines without the combinations that do not exist. */
  _chosenLines(id = 0) {
    return this._findLines(id).filter((line) => !!line)
  }

  _isForAllValues({ id }: InputRow) {
    return !!this.basic.useprop && !id
  }

  _inputFields() {
    const quantities = this.input.map(({ id }) => `q${id}`)
    return this.hasPriceField ? [...quantities, 'p'] : quantities
  }

  /** Fills the input fields with the data of the chosen SKUs. */
  calcInput() {
    this._touched.clear()
    for (const row of this.input) {
      const line = this._isForAllValues(row) ? undefined : this._findLines(row.id)[0]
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

  /** Changes the unit of a SKU. Its quantity keeps the same number; its price is looked up for the new unit. */
  _changeUnitAndReprice(line: SkuLine, unitno: number) {
    this._setUnit(line, unitno)
    const newPrice = this._findPrice(line.prop_value_id, unitno)
    Object.assign(line, newPrice, { clientprice: unitPriceOf({ ...line, ...newPrice }) })
  }

  /** Switches SKUs to a unit. SKUs that already have it keep a typed price. */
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

  /**
   * Called when other SKUs are chosen. Highlights the unit in which they were entered, and switches those without a
   * quantity to it.
   */
  _showChoice() {
    const lines = this._chosenLines()
    const enteredLines = lines.filter(({ quantity }) => quantity)
    const emptyLines = lines.filter(({ quantity }) => !quantity)
    const unitno = enteredLines[0]?.unitno ?? this.unitno ?? lines[0]?.unitno ?? 0
    const isSameUnit = enteredLines.every((line) => line.unitno === unitno)
    this.unitno = isSameUnit ? unitno : undefined
    this._switchToUnit(unitno, emptyLines)
    this.calcInput()
  }

  next() {
    const fields = this._inputFields()
    this.current_input = fields[(fields.indexOf(this.current_input) + 1) % fields.length]
  }

  /** Whether the number in a field was not typed by the user. Then the first digit replaces it. */
  isUntouched(field: string) {
    return !this._touched.has(field)
  }

  /** Types a key of the keypad into the current field. */
  type(key: string) {
    if (this.current_input === 'p') this._typePrice(key)
    else this._typeQuantity(key)
  }

  _typePrice(key: string) {
    this.clientprice = applyKey(`${this.clientprice}`, key, this.isUntouched('p'))
    this._touched.add('p')
    const lines = this._chosenLines()
    for (const line of lines) {
      // The price field shows the price per unit of the first SKU, so SKUs in other units keep theirs.
      if (line.unitno !== lines[0].unitno) continue
      line.clientprice = S2F(this.clientprice)
      line.pricetype = PRICE_TYPE_INPUT
    }
  }

  _typeQuantity(key: string) {
    const row = this.input.find(({ id }) => `q${id}` === this.current_input)!
    const text = applyKey(`${row.quantity}`, key, this.isUntouched(this.current_input))
    // The typed quantity is in the unit that the row shows, so all its SKUs switch to that unit.
    const lines = this._chosenLines(row.id)
    this._switchToUnit(lines[0]?.unitno ?? 0, lines)
    this._changeQuantity(row, () => text)
  }

  /** Adds `by` to a quantity. The row for all values changes every SKU starting from its own quantity. */
  step(row: InputRow, by: number) {
    this._changeQuantity(row, (quantity) => stepQuantity(quantity, by))
  }

  /** Changes the quantity of a row and of its SKUs, and recalculates prices that depend on the quantity. */
  _changeQuantity(changedRow: InputRow, change: (quantity: Quantity) => Quantity) {
    const [shown] = this._findLines()
    for (const row of changedRow.id ? [changedRow] : this.input) {
      row.quantity = change(row.quantity)
      // A number set through the row for all values was not typed here, so the next digit replaces it.
      this._touched.delete(`q${row.id}`)
      if (this._isForAllValues(row)) continue
      for (const line of this._chosenLines(row.id)) {
        line.quantity = S2F(change(line.quantity))
        updatePrice(line, shown)
      }
    }
    // After one value was changed separately, the next digit in the row for all values replaces its number.
    if (changedRow.id) this._touched.delete('q0')
    this._touched.add(`q${changedRow.id}`)
    this.clientprice = shown?.clientprice ?? this.clientprice
  }

  /** Whether the ware has no quantity now and had none before. */
  get isEmpty() {
    return !this._collected && this.sku.every(({ quantity }) => !quantity)
  }

  /** The new quantities of all SKUs, for the basket. SKUs that the ware no longer has get 0, which removes them. */
  get changes(): CartChange[] {
    const { id, name, minorder, handorder } = this.basic
    const ware = { id, name, minorder, handorder }
    const keys = this.sku.map(({ prop_value_id }) => prop_value_id)
    const collectedProps = this._collected?.props ?? []
    const removedProps = collectedProps
      .filter((prop) => !keys.includes(S2S(prop.prop_value_id)))
      .map((prop) => ({ ...prop, quantity: 0 }))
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
    return [...removedProps, ...props].map((prop) => ({ ware, prop }))
  }
}
