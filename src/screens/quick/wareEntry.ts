import { reactive } from 'vue'
import { getCartPrice } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_INPUT } from '@/core/constants'
import type { CartChange, CartItem, CartProp } from '@/data'
import { stepQuantity, textAfterKey } from '@/kit/keypad'
import type { SearchBasicResult } from '@/server/contract'
import {
  chooseSku,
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
interface SkuInput extends Pick<CartProp, 'pricetype' | 'pricedetail'> {
  prop_value_id: string
  prop_value_name: string
  unitno: number
  stockquantity: number
  quantity: number
  clientprice: number
}

/**
 * A row on the screen with a quantity field, e.g. for one size. The first row (`CHOSEN_SKUS_ROW`) changes all sizes at
 * once. A ware without SKUs has only the first row.
 */
interface InputRow {
  id: number
  name: string
  /** A number, or the text that the user has typed. Empty if the chosen SKUs of this row have different quantities. */
  quantity: number | string
  stockquantity: number
  unitname: string
}

type Quantity = number | string

/** The unit and the SKU that a scanned barcode stands for, e.g. a carton, or a shirt in red and size M. */
export type ScannedGoods = Pick<SearchBasicResult, 'unitno' | 'prop_value_id'>

/** The id of the input row that changes the quantities of all chosen SKUs at once. */
const CHOSEN_SKUS_ROW = 0

/** The name of the price field, and the names of the quantity fields: "q7" for the input row with the id 7. */
export const PRICE_FIELD = 'p'
export const quantityFieldName = (rowId: number) => `q${rowId}`

/** The `unitno` of the unit in which the stock of a ware is kept. */
const BASE_UNIT = 0

type Price = Pick<SkuInput, 'clientprice' | 'pricetype' | 'pricedetail'>

const isPriceTyped = ({ pricetype }: Price) => pricetype === PRICE_TYPE_INPUT

/**
 * Whether a SKU should get the price of another SKU with the same unit. A typed price replaces all prices that were not
 * typed. Any other price only replaces a missing price.
 */
function shouldCopyPrice(from: SkuInput, to: SkuInput) {
  const isSameUnit = from.unitno === to.unitno
  const canReplacePrice = isSameUnit && !isPriceTyped(to)
  const isPriceMissing = !to.clientprice
  return canReplacePrice && (isPriceMissing || isPriceTyped(from))
}

/** If the price of a SKU depends on the quantity, the SKU gets the price for its current quantity. */
function adjustPriceToQuantity(sku: SkuInput) {
  sku.clientprice = getCartPrice({ ...sku, price: sku.clientprice })
}

function setPrice(sku: SkuInput, { clientprice, pricetype, pricedetail }: Price) {
  Object.assign(sku, { clientprice, pricetype, pricedetail })
  adjustPriceToQuantity(sku)
}

/**
 * Copies the price of `shownSku` if `shouldCopyPrice` allows this. Otherwise, updates the price for the new quantity.
 */
function updatePrice(sku: SkuInput, shownSku?: SkuInput) {
  if (shownSku && shouldCopyPrice(shownSku, sku)) setPrice(sku, shownSku)
  else adjustPriceToQuantity(sku)
}

function chooseFirstValues(properties: Property[]) {
  for (const property of properties) {
    if (property.detail.length) chooseValue(property, 0, false)
  }
}

/**
 * The input of LXFastWareSelect for one ware: chosen unit, chosen property values (such as red, size M), quantities
 * and price. Changes only affect the SKUs with the chosen values. All other SKUs keep their input.
 */
export class WareEntry {
  sku: SkuInput[] = []
  input: InputRow[] = []
  /** The name of the field into which the keypad types. */
  current_input = ''
  /** The fields in which the next digit is appended. In all other fields, it replaces the number. */
  _touchedFields = new Set<string>()
  /** Whether several values of a property, such as red and blue, can be chosen at once. */
  multiSelect = false
  /** The highlighted unit. Undefined if the chosen SKUs have quantities in different units. */
  unitno?: number = 0
  clientprice: Quantity = 0
  stockquantity = 0
  unitname = ''
  /** This ware's item in the basket when the sheet was opened. */
  _basketItem?: CartItem

  constructor(
    readonly basic: ChosenWare,
    basketItem?: CartItem,
    /** False for customers who order for themselves: they cannot change the price. */
    readonly hasPriceField = true,
    /** The scanned unit and SKU are chosen at first. A ware in the basket keeps its units. */
    scanned: ScannedGoods = {},
  ) {
    const self = reactive(this) as this
    self._basketItem = basketItem
    if (!basketItem) self.unitno = S2I(scanned.unitno)
    self._prepareInput(S2S(scanned.prop_value_id))
    return self
  }

  _prepareInput(scannedSkuKey: string) {
    chooseFirstValues(this.basic.prop)
    this.sku = this._createSkus()
    this._restoreBasketInput()
    this.input = this._createInputRows()
    this.current_input = this._fieldNames()[0]
    if (scannedSkuKey) this._goToSku(scannedSkuKey)
    this._updateUnitAndInput()
  }

  /** Chooses a SKU and its quantity field. */
  _goToSku(skuKey: string) {
    const valueIds = skuKey.split(',')
    const row = this.input.find(({ id }) => valueIds.includes(String(id)))
    if (!row || !this._findSku(skuKey)) return
    chooseSku(this.basic.prop, skuKey)
    this.current_input = quantityFieldName(row.id)
  }

  _createSkus(): SkuInput[] {
    const { basic } = this
    const skus = basic.useprop ? basic.sku : [{ prop_value_id: '', prop_value_name: '' }]
    return skus.map(({ prop_value_id, prop_value_name }) => ({
      prop_value_id,
      prop_value_name,
      unitno: BASE_UNIT,
      stockquantity: getStockQuantity(basic, prop_value_id),
      quantity: 0,
      ...this._findPrice(prop_value_id, BASE_UNIT),
    }))
  }

  _createInputRows(): InputRow[] {
    const { useprop, prop } = this.basic
    const emptyFields = { quantity: 0, stockquantity: 0, unitname: '' }
    const createRow = (id: number, name: string) => ({ id, name, ...emptyFields })
    if (!useprop) return [createRow(CHOSEN_SKUS_ROW, '数量')]
    const lastProperty = prop.at(-1)
    if (!lastProperty) return []
    const rowForAllValues = createRow(CHOSEN_SKUS_ROW, lastProperty.name)
    const rowsForValues = lastProperty.detail.map(({ id, name }) => createRow(id, name))
    return [rowForAllValues, ...rowsForValues]
  }

  /** Fills in the quantities, units and prices from the basket. Skips basket lines whose unit no longer exists. */
  _restoreBasketInput() {
    for (const line of this._basketItem?.props ?? []) {
      const { prop_value_id, quantity, price, pricetype, pricedetail } = line
      const unitno = S2I(line.unitno)
      const sku = this._findSku(S2S(prop_value_id))
      const unitExists = unitno === BASE_UNIT || this._findUnit(unitno)
      if (!sku || !unitExists) continue
      this._setUnit(sku, unitno)
      Object.assign(sku, { quantity, clientprice: S2F(price), pricetype, pricedetail })
    }
  }

  get hasProp() {
    return !!this.basic.useprop && this.basic.prop.length > 0
  }

  _findSku(skuKey: string) {
    return this.sku.find((sku) => sku.prop_value_id === skuKey)
  }

  _findUnit(unitno: number) {
    return this.basic.unit.find((unit) => S2I(unit.unitno) === S2I(unitno))
  }

  /** How many base units a unit contains. The `unitno` of the base unit is 0. */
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

  /** Changes the unit of a SKU and converts its stock to the new unit. The caller sets the quantity and price. */
  _setUnit(sku: SkuInput, unitno: number) {
    const newUnitsPerOldUnit = this._unitRate(sku.unitno) / this._unitRate(unitno)
    sku.stockquantity *= newUnitsPerOldUnit
    sku.unitno = unitno
  }

  /**
   * Returns the keys of the SKUs with the chosen property values. All values of the last property count as chosen,
   * because each has its own quantity field. A ware without SKUs has one empty key.
   */
  getSelectSkus(): string[] {
    const { useprop, prop } = this.basic
    if (!useprop) return ['']
    const chosenIds = prop.map(({ detail }, index) => {
      const isLastProperty = index === prop.length - 1
      const chosenValues = isLastProperty ? detail : detail.filter(({ selected }) => selected)
      return chosenValues.map(({ id }) => id)
    })
    return skuKeys(chosenIds)
  }

  /**
   * Returns the keys of the SKUs whose quantity is entered in this input row. The key of a SKU consists of the ids of
   * its property values, e.g. "3,7" for red and size M.
   */
  _skuKeysOfRow(rowId: number) {
    const chosenKeys = this.getSelectSkus()
    if (rowId === CHOSEN_SKUS_ROW) return chosenKeys
    const valueId = `${rowId}`
    const includesValue = (skuKey: string) => skuKey.split(',').includes(valueId)
    return chosenKeys.filter(includesValue)
  }

  /** Returns the SKUs whose quantity is entered in this input row. Not every combination of values has a SKU. */
  _skusOfRow(rowId: number) {
    return this._skuKeysOfRow(rowId)
      .map((key) => this._findSku(key))
      .filter((sku) => !!sku)
  }

  /**
   * Returns the SKU of the first chosen combination of values in an input row, if it has one. The row of a single
   * value, e.g. size M, shows the stock and unit of this SKU.
   */
  _skuShownInRow(rowId: number): SkuInput | undefined {
    const [firstKey] = this._skuKeysOfRow(rowId)
    return this._findSku(firstKey)
  }

  get _chosenSkus() {
    return this._skusOfRow(CHOSEN_SKUS_ROW)
  }

  /**
   * The SKU of the first chosen combination of values, if it has one. Its price, stock and unit are shown for the whole
   * ware.
   */
  get _shownSku() {
    return this._skuShownInRow(CHOSEN_SKUS_ROW)
  }

  _isRowForChosenSkus({ id }: InputRow) {
    return !!this.basic.useprop && id === CHOSEN_SKUS_ROW
  }

  _fieldNames() {
    const quantityFields = this.input.map(({ id }) => quantityFieldName(id))
    return this.hasPriceField ? [...quantityFields, PRICE_FIELD] : quantityFields
  }

  /** Fills each input field with the data of its SKU. The field for all chosen SKUs starts at 0. */
  calcInput() {
    this._touchedFields.clear()
    for (const row of this.input) this._refreshRow(row)
    this._refreshPriceAndStock()
  }

  _refreshRow(row: InputRow) {
    const showsOneSku = !this._isRowForChosenSkus(row)
    const sku = showsOneSku ? this._skuShownInRow(row.id) : undefined
    row.quantity = showsOneSku ? this._commonQuantity(row) : 0
    Object.assign(row, this._stockOf(sku))
  }

  /** Returns the quantity that the SKUs of a row have in common. If their quantities or units differ, it is empty. */
  _commonQuantity({ id }: InputRow): Quantity {
    const skus = this._skusOfRow(id)
    const [first] = skus
    const isSame = skus.every(
      (sku) => sku.quantity === first.quantity && sku.unitno === first.unitno,
    )
    return isSame ? (first?.quantity ?? 0) : ''
  }

  /** Shows the price and stock of `_shownSku` for the whole ware. */
  _refreshPriceAndStock() {
    const shownSku = this._shownSku
    this.clientprice = shownSku?.clientprice ?? 0
    Object.assign(this, this._stockOf(shownSku))
  }

  _stockOf(sku?: SkuInput) {
    return {
      stockquantity: sku?.stockquantity ?? 0,
      unitname: this._unitName(sku?.unitno ?? BASE_UNIT),
    }
  }

  unitClick(unitno: number) {
    this.unitno = unitno
    this._switchToUnit(unitno, this._chosenSkus)
    this.calcInput()
  }

  /** Changes the unit of a SKU and looks up the price for the new unit. The number stays: 2 pieces become 2 boxes. */
  _changeUnitAndReprice(sku: SkuInput, unitno: number) {
    this._setUnit(sku, unitno)
    setPrice(sku, this._findPrice(sku.prop_value_id, unitno))
  }

  /** Switches SKUs to a unit. SKUs that already have this unit are not changed, so they keep a typed price. */
  _switchToUnit(unitno: number, skus: SkuInput[]) {
    for (const sku of skus) if (sku.unitno !== unitno) this._changeUnitAndReprice(sku, unitno)
  }

  propClick(propertyIndex: number, valueIndex: number) {
    chooseValue(this.basic.prop[propertyIndex], valueIndex, this.multiSelect)
    this._updateUnitAndInput()
  }

  multiSelectChange() {
    this.multiSelect = !this.multiSelect
    if (!this.multiSelect) keepFirstSelected(this.basic.prop)
    this._updateUnitAndInput()
  }

  /** Returns the unit for new quantities of these SKUs. If one of the SKUs already has a quantity, its unit is used. */
  _unitForNewQuantities(skus: SkuInput[]) {
    const enteredSku = skus.find(({ quantity }) => quantity)
    return enteredSku?.unitno ?? this.unitno ?? skus[0]?.unitno ?? BASE_UNIT
  }

  /** Updates the unit and the input fields after other SKUs were chosen. */
  _updateUnitAndInput() {
    this._alignUnits()
    this.calcInput()
  }

  /** Switches the chosen SKUs without a quantity to one unit. Highlights this unit if all chosen SKUs now have it. */
  _alignUnits() {
    const skus = this._chosenSkus
    const unitno = this._unitForNewQuantities(skus)
    const skusWithoutQuantity = skus.filter(({ quantity }) => !quantity)
    this._switchToUnit(unitno, skusWithoutQuantity)
    const haveSameUnit = skus.every((sku) => sku.unitno === unitno)
    this.unitno = haveSameUnit ? unitno : undefined
  }

  goToNextField() {
    const fields = this._fieldNames()
    const nextIndex = fields.indexOf(this.current_input) + 1
    this.current_input = fields[nextIndex] ?? fields[0]
  }

  /** Whether the next digit replaces the number in a field. Otherwise, the digit is appended. */
  isUntouched(field: string) {
    return !this._touchedFields.has(field)
  }

  typeKey(key: string) {
    if (this.current_input === PRICE_FIELD) this._enterPriceKey(key)
    else this._enterQuantityKey(key)
  }

  _enterPriceKey(key: string) {
    const startsNewNumber = this.isUntouched(PRICE_FIELD)
    this.clientprice = textAfterKey(`${this.clientprice}`, key, startsNewNumber)
    this._touchedFields.add(PRICE_FIELD)
    const skus = this._chosenSkus
    // The price field shows the price of the first SKU. So a typed price is for the unit of that SKU.
    const shownUnit = skus[0]?.unitno
    const skusInSameUnit = skus.filter(({ unitno }) => unitno === shownUnit)
    for (const sku of skusInSameUnit) {
      sku.clientprice = S2F(this.clientprice)
      sku.pricetype = PRICE_TYPE_INPUT
    }
  }

  _enterQuantityKey(key: string) {
    const row = this.input.find(({ id }) => quantityFieldName(id) === this.current_input)!
    this._switchRowToShownUnit(row)
    const startsNewNumber = this.isUntouched(this.current_input)
    const newQuantity = textAfterKey(`${row.quantity}`, key, startsNewNumber)
    this._changeQuantity(row, () => newQuantity)
  }

  /** Switches all SKUs of a row to the unit that the row shows, because the user enters the quantity in this unit. */
  _switchRowToShownUnit({ id }: InputRow) {
    const skus = this._skusOfRow(id)
    const shownUnit = skus[0]?.unitno ?? BASE_UNIT
    this._switchToUnit(shownUnit, skus)
  }

  /**
   * Adds `by` (1 or -1) to the quantity of an input row and of its SKUs. Nothing is subtracted from an empty field: all
   * the different quantities that it stands for would become 0.
   */
  addToQuantity(row: InputRow, by: number) {
    this._changeQuantity(row, (quantity) => {
      const subtractsFromEmpty = quantity === '' && by < 0
      return subtractsFromEmpty ? undefined : stepQuantity(quantity, by)
    })
  }

  /**
   * Changes the quantity of an input row, and gives this quantity to all its SKUs. Updates their prices. A change in
   * the row `CHOSEN_SKUS_ROW` also changes all other rows. A row stays as it is if `change` returns no quantity, or if
   * the row has no SKUs.
   */
  _changeQuantity(changedRow: InputRow, change: (quantity: Quantity) => Quantity | undefined) {
    const shownSku = this._shownSku
    const rows = changedRow.id === CHOSEN_SKUS_ROW ? this.input : [changedRow]
    for (const row of rows) {
      const skus = this._skusOfRow(row.id)
      const newQuantity = change(row.quantity)
      if (newQuantity === undefined || !skus.length) continue
      row.quantity = newQuantity
      // The SKUs are changed in the rows below, e.g. by size.
      if (this._isRowForChosenSkus(row)) continue
      // If the user has deleted all digits, an empty field would look as if the SKUs had different quantities.
      if (skus.length > 1) row.quantity ||= 0
      this._switchRowToShownUnit(row)
      for (const sku of skus) {
        sku.quantity = S2F(row.quantity)
        updatePrice(sku, shownSku)
      }
    }
    this._markQuantityTouched(changedRow)
    if (shownSku) this.clientprice = shownSku.clientprice
  }

  /**
   * Marks the quantity field of a row as touched, so that the next digit is appended. Typing a quantity for all sizes
   * unmarks the fields of single sizes, and vice versa.
   */
  _markQuantityTouched({ id }: InputRow) {
    const unmark = (rowId: number) => this._touchedFields.delete(quantityFieldName(rowId))
    if (id === CHOSEN_SKUS_ROW) for (const row of this.input) unmark(row.id)
    else unmark(CHOSEN_SKUS_ROW)
    this._touchedFields.add(quantityFieldName(id))
  }

  /** Whether the ware was not in the basket before and still has no quantity. */
  get addsNothing() {
    const wasInBasket = !!this._basketItem
    return !wasInBasket && this.sku.every(({ quantity }) => !quantity)
  }

  /** The changes that put the entered quantities and prices into the basket. */
  get changes(): CartChange[] {
    const { id, name, minorder, handorder } = this.basic
    const ware = { id, name, minorder, handorder }
    const enteredLines = this.sku.map((sku) => this._createCartLine(sku))
    const changedLines = [...this._removalsOfMissingSkus, ...enteredLines]
    return changedLines.map((prop) => ({ ware, prop }))
  }

  /** SKUs in the basket that the ware no longer has. The quantity 0 removes them from the basket. */
  get _removalsOfMissingSkus(): CartProp[] {
    const basketLines = this._basketItem?.props ?? []
    const linesWithoutSku = basketLines.filter((line) => !this._findSku(S2S(line.prop_value_id)))
    return linesWithoutSku.map((line) => ({ ...line, quantity: 0 }))
  }

  /** Converts the input for a SKU to the form in which the basket stores it. */
  _createCartLine(sku: SkuInput) {
    return {
      prop_value_id: sku.prop_value_id,
      prop_value_name: sku.prop_value_name,
      quantity: sku.quantity,
      unitno: sku.unitno,
      unitrate: this._unitRate(sku.unitno),
      price: sku.clientprice,
      pricetype: sku.pricetype,
      pricedetail: sku.pricedetail,
      selected: sku.quantity ? 1 : 0,
    }
  }
}
