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
  type Property,
} from '../goods/skus'

/**
 * The input for one SKU, or for the whole ware if it has no SKUs. Quantity, stock and price refer to the unit `unitno`.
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
 * A row with a quantity field. There is one for each value of the last property (e.g. for each size), and above them
 * one that changes all values at once. Its id is `ALL_VALUES`. A ware without SKUs has a single row, also with this id.
 */
interface InputRow {
  id: number
  name: string
  /** A text while the user is typing into the field, otherwise a number. */
  quantity: number | string
  stockquantity: number
  unitname: string
}

type Quantity = number | string

/** The id of the input row that changes all values at once. A ware without SKUs has only this row. */
const ALL_VALUES = 0

/** The `unitno` of the unit in which the stock of a ware is kept. */
const BASE_UNIT = 0

const isPriceTyped = ({ pricetype }: SkuLine) => pricetype === PRICE_TYPE_INPUT

/**
 * The price field shows the price of one SKU, `shownLine`. This function decides whether another SKU gets the same
 * price. A price that the user has typed replaces other prices. Any other price only fills in a missing price.
 */
function takesShownPrice(line: SkuLine, shownLine: SkuLine) {
  const isSameUnit = line.unitno === shownLine.unitno
  const hasOwnTypedPrice = isPriceTyped(line)
  if (!isSameUnit || hasOwnTypedPrice) return false
  return isPriceTyped(shownLine) || !line.clientprice
}

/** The price per unit, which can depend on the quantity. */
const unitPriceOf = (line: SkuLine) => getCartPrice({ ...line, price: line.clientprice })

/** Updates the price of a SKU after its quantity has changed. */
function updatePrice(line: SkuLine, shownLine?: SkuLine) {
  if (shownLine && takesShownPrice(line, shownLine)) {
    const { clientprice, pricetype, pricedetail } = shownLine
    Object.assign(line, { clientprice, pricetype, pricedetail })
  }
  line.clientprice = unitPriceOf(line)
}

function chooseFirstValues(properties: Property[]) {
  const multiSelect = false
  for (const property of properties) {
    if (property.detail.length) chooseValue(property, 0, multiSelect)
  }
}

/**
 * The input of LXFastWareSelect for one ware: chosen unit, chosen property values (such as red, size M), quantities
 * and price. Changes only affect SKUs with the chosen values; the others keep their input.
 */
export class WareEntry {
  sku: SkuLine[] = []
  input: InputRow[] = []
  /** The field that the keypad types into: "p" for the price, or "q" and the id of an input row, e.g. "q7". */
  current_input = ''
  /** The fields in which the user has changed the number. In all others, the first digit replaces the number. */
  _touchedFields = new Set<string>()
  /** Whether several values of a property, such as red and blue, can be chosen at once. */
  multiSelect = false
  /** The highlighted unit. Undefined if the chosen SKUs were entered in different units. */
  unitno?: number = 0
  clientprice: Quantity = 0
  stockquantity = 0
  unitname = ''
  /** What the basket contained of this ware when the sheet was opened. */
  _collected?: CartItem

  constructor(
    readonly basic: ChosenWare,
    collected?: CartItem,
    /** False for customers who order for themselves: they cannot change the price. */
    readonly hasPriceField = true,
  ) {
    const self = reactive(this) as this
    self._collected = collected
    self._initialize()
    return self
  }

  _initialize() {
    const { basic } = this
    chooseFirstValues(basic.prop)

    const skus = basic.useprop ? basic.sku : [{ prop_value_id: '', prop_value_name: '' }]
    this.sku = skus.map(({ prop_value_id, prop_value_name }) => ({
      prop_value_id,
      prop_value_name,
      unitno: BASE_UNIT,
      stockquantity: getStockQuantity(basic, prop_value_id),
      quantity: 0,
      ...this._findPrice(prop_value_id, BASE_UNIT),
    }))
    this._restoreCollected()

    this.input = this._createInputRows()
    this.current_input = this._inputFields()[0]
    this._updateAfterChoice()
  }

  _createInputRows(): InputRow[] {
    const { useprop, prop } = this.basic
    const emptyRow = { quantity: 0, stockquantity: 0, unitname: '' }
    if (!useprop) return [{ id: ALL_VALUES, name: '数量', ...emptyRow }]
    const lastProperty = prop.at(-1)
    if (!lastProperty) return []
    const allValues = { id: ALL_VALUES, name: lastProperty.name }
    return [allValues, ...lastProperty.detail].map(({ id, name }) => ({ id, name, ...emptyRow }))
  }

  /** Takes over the input from the basket. SKUs whose unit no longer exists start at 0. */
  _restoreCollected() {
    for (const prop of this._collected?.props ?? []) {
      const { prop_value_id, unitno, quantity, price, pricetype, pricedetail } = prop
      const line = this._findLine(S2S(prop_value_id))
      const isUnitMissing = !!S2I(unitno) && !this._findUnit(unitno)
      if (!line || isUnitMissing) continue
      this._setUnit(line, S2I(unitno))
      Object.assign(line, { quantity, clientprice: S2F(price), pricetype, pricedetail })
    }
  }

  get hasProp() {
    return !!this.basic.useprop && this.basic.prop.length > 0
  }

  _findLine(skuKey: string) {
    return this.sku.find((line) => line.prop_value_id === skuKey)
  }

  _findUnit(unitno: number) {
    return this.basic.unit.find((unit) => S2I(unit.unitno) === S2I(unitno))
  }

  /** How many base units a unit contains. The base unit has the number 0. */
  _unitRate(unitno: number) {
    if (!unitno) return 1
    return S2F(this._findUnit(unitno)?.unitrate) || 1
  }

  _unitName(unitno: number) {
    const unit = unitno ? this._findUnit(unitno) : this.basic
    return S2S(unit?.unitname)
  }

  _findPrice(skuKey: string, unitno: number) {
    const { clientprice, pricetype, pricedetail } = getPriceData(this.basic, skuKey, unitno) ?? {}
    return { clientprice: S2F(clientprice), pricetype, pricedetail }
  }

  /** Changes the unit of a SKU and converts its stock to that unit. Its quantity and price stay the same. */
  _setUnit(line: SkuLine, unitno: number) {
    line.stockquantity *= this._unitRate(line.unitno) / this._unitRate(unitno)
    line.unitno = unitno
  }

  /**
   * The keys of the SKUs with the chosen property values. Of the last property, all values count as chosen, because
   * each has a quantity field of its own. A ware without SKUs has one empty key.
   */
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

  /** The keys of the chosen SKUs that a row changes. A key consists of the ids of its property values, e.g. "3,7". */
  _skuKeysOf(rowId: number) {
    const chosenKeys = this.getSelectSkus()
    if (rowId === ALL_VALUES) return chosenKeys
    return chosenKeys.filter((key) => key.split(',').includes(`${rowId}`))
  }

  /** The lines of the chosen SKUs that a row changes. Combinations of values that are no SKU are left out. */
  _linesOf(rowId: number) {
    return this._skuKeysOf(rowId)
      .map((key) => this._findLine(key))
      .filter((line) => !!line)
  }

  /** The line whose quantity, stock and unit a row shows. Undefined if that combination of values is no SKU. */
  _shownLineOf(rowId: number): SkuLine | undefined {
    const [firstKey] = this._skuKeysOf(rowId)
    return this._findLine(firstKey)
  }

  /** The lines of all chosen SKUs. */
  get _chosenLines() {
    return this._linesOf(ALL_VALUES)
  }

  /** The line whose price, stock and unit are shown for the whole ware. */
  get _shownLine() {
    return this._shownLineOf(ALL_VALUES)
  }

  _isForAllValues({ id }: InputRow) {
    return !!this.basic.useprop && id === ALL_VALUES
  }

  _inputFields() {
    const quantities = this.input.map(({ id }) => `q${id}`)
    return this.hasPriceField ? [...quantities, 'p'] : quantities
  }

  /** Fills the input fields with the data of the chosen SKUs. The field that changes all of them at once starts at 0. */
  calcInput() {
    this._touchedFields.clear()
    for (const row of this.input) {
      const line = this._isForAllValues(row) ? undefined : this._shownLineOf(row.id)
      row.quantity = line?.quantity ?? 0
      row.stockquantity = line?.stockquantity ?? 0
      row.unitname = this._unitName(line?.unitno ?? BASE_UNIT)
    }
    const line = this._shownLine
    this.clientprice = line?.clientprice ?? 0
    this.stockquantity = line?.stockquantity ?? 0
    this.unitname = this._unitName(line?.unitno ?? BASE_UNIT)
  }

  unitClick(unitno: number) {
    this.unitno = unitno
    this._switchToUnit(unitno, this._chosenLines)
    this.calcInput()
  }

  /** Changes the unit of a SKU and looks up its price for that unit. The number in its quantity stays the same. */
  _changeUnitAndReprice(line: SkuLine, unitno: number) {
    this._setUnit(line, unitno)
    const newPrice = this._findPrice(line.prop_value_id, unitno)
    Object.assign(line, newPrice)
    line.clientprice = unitPriceOf(line)
  }

  /** Switches SKUs to a unit. SKUs that already have this unit are not changed, so they keep a typed price. */
  _switchToUnit(unitno: number, lines: SkuLine[]) {
    for (const line of lines) if (line.unitno !== unitno) this._changeUnitAndReprice(line, unitno)
  }

  /** Called after a tap on a property value, such as "red". */
  propClick(propertyIndex: number, valueIndex: number) {
    chooseValue(this.basic.prop[propertyIndex], valueIndex, this.multiSelect)
    this._updateAfterChoice()
  }

  /** Called after a tap on the switch that allows several values of a property. */
  multiSelectChange() {
    this.multiSelect = !this.multiSelect
    if (!this.multiSelect) keepFirstSelected(this.basic.prop)
    this._updateAfterChoice()
  }

  /**
   * Updates unit and input fields after other SKUs were chosen. The unit in which their quantities were entered is
   * highlighted. SKUs without a quantity switch to that unit.
   */
  _updateAfterChoice() {
    const lines = this._chosenLines
    const enteredLines = lines.filter(({ quantity }) => quantity)
    const emptyLines = lines.filter(({ quantity }) => !quantity)
    const enteredUnit = enteredLines[0]?.unitno
    const unitno = enteredUnit ?? this.unitno ?? lines[0]?.unitno ?? BASE_UNIT
    const isSameUnit = enteredLines.every((line) => line.unitno === unitno)
    this.unitno = isSameUnit ? unitno : undefined
    this._switchToUnit(unitno, emptyLines)
    this.calcInput()
  }

  /** Moves on to the next field. After the last field, the first one follows. */
  next() {
    const fields = this._inputFields()
    const nextIndex = fields.indexOf(this.current_input) + 1
    this.current_input = fields[nextIndex] ?? fields[0]
  }

  /** Whether the user has not changed the number in a field yet. If so, the first digit replaces the number. */
  isUntouched(field: string) {
    return !this._touchedFields.has(field)
  }

  /** Types a key of the keypad into the current field. */
  type(key: string) {
    if (this.current_input === 'p') this._typePrice(key)
    else this._typeQuantity(key)
  }

  _typePrice(key: string) {
    this.clientprice = applyKey(`${this.clientprice}`, key, this.isUntouched('p'))
    this._touchedFields.add('p')
    const lines = this._chosenLines
    // The typed price is per unit of the first SKU, so it does not apply to SKUs in other units.
    const linesInSameUnit = lines.filter(({ unitno }) => unitno === lines[0].unitno)
    for (const line of linesInSameUnit) {
      line.clientprice = S2F(this.clientprice)
      line.pricetype = PRICE_TYPE_INPUT
    }
  }

  _typeQuantity(key: string) {
    const row = this.input.find(({ id }) => `q${id}` === this.current_input)!
    const text = applyKey(`${row.quantity}`, key, this.isUntouched(this.current_input))
    // The user types the quantity in the unit that the row shows. So all SKUs of the row switch to that unit.
    const lines = this._linesOf(row.id)
    const shownUnit = lines[0]?.unitno ?? BASE_UNIT
    this._switchToUnit(shownUnit, lines)
    this._changeQuantity(row, () => text)
  }

  /** Adds `by` to the quantity of a row. The row for all values adds it to the quantity of every chosen SKU. */
  step(row: InputRow, by: number) {
    this._changeQuantity(row, (quantity) => stepQuantity(quantity, by))
  }

  /**
   * Changes the quantity of a row and of its SKUs, and updates their prices. The row for all values also changes all
   * other rows.
   */
  _changeQuantity(changedRow: InputRow, change: (quantity: Quantity) => Quantity) {
    const shownLine = this._shownLine
    const rows = changedRow.id === ALL_VALUES ? this.input : [changedRow]
    for (const row of rows) {
      row.quantity = change(row.quantity)
      // The SKUs are changed through the rows of the single values.
      if (this._isForAllValues(row)) continue
      for (const line of this._linesOf(row.id)) {
        line.quantity = S2F(change(line.quantity))
        updatePrice(line, shownLine)
      }
    }
    this._markQuantityTouched(changedRow)
    if (shownLine) this.clientprice = shownLine.clientprice
  }

  /**
   * Marks the quantity field of a row as changed by the user. For example, if the user types 5 for all sizes, the field
   * of each size also shows 5. The user has not typed it there, so the next digit in such a field starts a new number.
   * After a change of one size, the next digit in the field for all sizes starts a new number, too.
   */
  _markQuantityTouched({ id }: InputRow) {
    const dependentIds = id === ALL_VALUES ? this.input.map((row) => row.id) : [ALL_VALUES]
    for (const dependentId of dependentIds) this._touchedFields.delete(`q${dependentId}`)
    this._touchedFields.add(`q${id}`)
  }

  /** Whether the ware was not in the basket before and still has no quantity. */
  get isEmpty() {
    return !this._collected && this.sku.every(({ quantity }) => !quantity)
  }

  /** The changes that store this input in the basket. */
  get changes(): CartChange[] {
    const { id, name, minorder, handorder } = this.basic
    const ware = { id, name, minorder, handorder }
    const enteredProps = this.sku.map((line) => this._createCartProp(line))
    const props = [...this._removedProps, ...enteredProps]
    return props.map((prop) => ({ ware, prop }))
  }

  /** SKUs in the basket that the ware no longer has. The quantity 0 removes them from the basket. */
  get _removedProps(): CartProp[] {
    const collectedProps = this._collected?.props ?? []
    const missingProps = collectedProps.filter((prop) => !this._findLine(S2S(prop.prop_value_id)))
    return missingProps.map((prop) => ({ ...prop, quantity: 0 }))
  }

  /** Converts the input for a SKU to the form in which the basket stores it. */
  _createCartProp(line: SkuLine) {
    return {
      prop_value_id: line.prop_value_id,
      prop_value_name: line.prop_value_name,
      quantity: line.quantity,
      unitno: line.unitno,
      unitrate: this._unitRate(line.unitno),
      price: line.clientprice,
      pricetype: line.pricetype,
      pricedetail: line.pricedetail,
      selected: line.quantity ? 1 : 0,
    }
  }
}
