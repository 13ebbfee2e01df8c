import { reactive } from 'vue'
import { F2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { quantityPrices } from '@/trade'
import type { CartProp } from '@/data'
import { changeBasket, basketItems, type Basket } from './basket'
import {
  chooseSku,
  chooseValue,
  getPriceData,
  getStockQuantity,
  keepFirstSelected,
  skuKeys,
  type ChosenWare,
} from './skus'

type SkuQuantity = Pick<CartProp, 'prop_value_id' | 'quantity'>
export type PickedSku = WareChoice['pickedSkus'][number]

/**
 * What the user has chosen on the page of a ware: a unit, a quantity and property values such as red and XL, which
 * determine the SKUs. What is already in the basket is not stored here but always read from the basket.
 */
export class WareChoice {
  /** The `unitno` of the chosen unit. Undefined stands for the base unit. */
  unitno?: number
  multiSelect = false
  orderquantity = 1
  /** The value of `_quantityAndUnit` that was last read from the basket or written to it. */
  _unchangedQuantityAndUnit = ''

  constructor(
    readonly ware: ChosenWare,
    readonly basket: Basket,
    /** The text for which the user has searched, e.g. the barcode of a carton. */
    readonly searchText = '',
  ) {
    // Returns a reactive object instead of `this`, so that the page shows each change of the choice.
    const self = reactive(this) as this
    self.getDefaultData()
    self._showBasketLine()
    return self
  }

  get basketItem() {
    return basketItems(this.basket).find(({ ware }) => String(ware.id) === String(this.ware.id))
  }

  /** For a ware without SKUs, `skuKey` is empty. */
  _findBasketLine(skuKey: string) {
    return this.basketItem?.props.find((line) => S2S(line.prop_value_id) === skuKey)
  }

  /**
   * Preselects the unit and SKU of the ware's first basket line. If there is none, preselects the unit whose barcode was
   * scanned or, if no barcode was scanned, the sales unit.
   */
  getDefaultData() {
    const { unit, prop } = this.ware
    const firstLine = this.basketItem?.props[0]
    const scannedUnit = unit.find(({ barcode }) => barcode && barcode === this.searchText)
    const salesUnit = unit.find(({ saleunit }) => S2I(saleunit) === 1)
    this.unitno = (firstLine ?? scannedUnit ?? salesUnit)?.unitno
    if (firstLine?.prop_value_id) chooseSku(prop, firstLine.prop_value_id)
  }

  _unitData(unitno = this.unitno) {
    const unit = this.ware.unit.find((entry) => S2I(entry.unitno) === S2I(unitno))
    return {
      unitno: S2I(unit?.unitno),
      unitname: S2S(unit?.unitname ?? this.ware.unitname),
      unitrate: unit?.unitrate || 1,
    }
  }

  /**
   * Keys of the chosen SKUs: all combinations of the chosen values that exist as a SKU of the ware. There are none
   * while a property has no chosen value.
   */
  getSkus(): string[] {
    const { useprop, prop, sku } = this.ware
    if (!useprop) return []
    const chosenIdsByProperty = prop.map(({ detail }) =>
      detail.filter(({ selected }) => selected).map(({ id }) => id),
    )
    const isComplete = chosenIdsByProperty.every((ids) => ids.length)
    if (!isComplete) return []
    const existingKeys = sku.map(({ prop_value_id }) => prop_value_id)
    return skuKeys(chosenIdsByProperty).filter((key) => existingKeys.includes(key))
  }

  /** Key of the only chosen SKU. If none or several are chosen, it is empty, which stands for the whole ware. */
  get _singleSkuKey() {
    const keys = this.getSkus()
    return keys.length === 1 ? keys[0] : ''
  }

  get unit() {
    return this._unitData()
  }

  get _quantityAndUnit() {
    return `${this.orderquantity} ${this.unit.unitno}`
  }

  /** Whether the user has changed the quantity or unit without putting this change into the basket. */
  get hasUnusedChange() {
    const isChanged = this._quantityAndUnit !== this._unchangedQuantityAndUnit
    return isChanged && !this._showsBasketLine
  }

  /** Whether the basket has the chosen SKU with the quantity and unit that the page shows. False for several SKUs. */
  get _showsBasketLine() {
    const line = this._findBasketLine(this._singleSkuKey)
    return line?.quantity === this.orderquantity && S2I(line.unitno) === this.unit.unitno
  }

  get stockquantity() {
    return getStockQuantity(this.ware, this._singleSkuKey) / this.unit.unitrate
  }

  get _priceData() {
    return getPriceData(this.ware, this._singleSkuKey, this.unit.unitno)
  }

  get clientprice() {
    return this._priceData?.clientprice ?? 0
  }

  /** The lower prices for larger quantities, each with the quantity from which it applies. */
  get priceSteps() {
    const dependsOnQuantity = S2I(this._priceData?.pricetype) === PRICE_TYPE_STEP
    return dependsOnQuantity ? quantityPrices(this._priceData?.pricedetail) : []
  }

  /** The SKUs of this ware that are in the basket. Their stock is given in the unit of the basket line. */
  get pickedSkus() {
    return this.ware.sku.flatMap((sku) => {
      const line = this._findBasketLine(sku.prop_value_id)
      return line ? [this._createPickedSku(sku, line)] : []
    })
  }

  _createPickedSku({ prop_value_id, prop_value_name }: ChosenWare['sku'][number], line: CartProp) {
    const { unitno, unitname, unitrate } = this._unitData(line.unitno)
    const stockquantity = getStockQuantity(this.ware, prop_value_id) / unitrate
    const { quantity } = line
    return { prop_value_id, prop_value_name, unitno, unitname, stockquantity, quantity }
  }

  /** The basket line of the first chosen SKU or, if no SKU is chosen, the line without a SKU. */
  get _chosenLine() {
    return this._findBasketLine(this.getSkus()[0] ?? '')
  }

  getCartQuantity() {
    return this._chosenLine?.quantity ?? 1
  }

  /**
   * Selects a value of a property, such as "red". If a single SKU is chosen now, the page shows the quantity and unit
   * of this SKU in the basket.
   */
  propClick(kindIndex: number, valueIndex: number) {
    chooseValue(this.ware.prop[kindIndex], valueIndex, this.multiSelect)
    const hasSeveralSkus = this.getSkus().length > 1
    if (!hasSeveralSkus) this._showBasketLine()
  }

  /** Shows the quantity and unit that the chosen SKU has in the basket. */
  _showBasketLine() {
    this.orderquantity = this.getCartQuantity()
    if (this._chosenLine) this.unitno = this._chosenLine.unitno
    this._unchangedQuantityAndUnit = this._quantityAndUnit
  }

  /**
   * Starts or ends the selection of several SKUs. At its end, only the first one stays selected, and the page shows its
   * quantity in the basket, unless the user has entered another one that is not in the basket yet.
   */
  multiSelectChange() {
    this.multiSelect = !this.multiSelect
    if (this.multiSelect) return
    const { hasUnusedChange } = this
    keepFirstSelected(this.ware.prop)
    if (!hasUnusedChange) this._showBasketLine()
  }

  setQuantity(quantity: number) {
    this.orderquantity = Math.max(F2F(quantity, DECIMAL_QUANTITY), 0)
  }

  /** Why the choice cannot be added to the basket, as a message for the user. Empty if the choice is valid. */
  get choiceError() {
    if (!this.orderquantity) return '请输入订货数量!'
    const lacksSku = this.ware.useprop && !this.getSkus().length
    return lacksSku ? '当前所选SKU商品无货，请重新选择' : ''
  }

  /**
   * Puts SKUs into the basket, in the chosen unit; by default the chosen SKU. If the basket already has a SKU, its
   * quantity is replaced.
   */
  addCart(
    lines: SkuQuantity[] = [{ prop_value_id: this._singleSkuKey, quantity: this.orderquantity }],
  ) {
    this._writeToBasket(lines, this.unit.unitno, true)
    this._unchangedQuantityAndUnit = this._quantityAndUnit
  }

  /** Whether the basket has one of the chosen SKUs. If no SKU is chosen, whether the basket has this ware at all. */
  get isInBasket() {
    if (!this.basketItem) return false
    const chosenKeys = this.getSkus()
    const isAnySkuMeant = !chosenKeys.length
    return isAnySkuMeant || chosenKeys.some((key) => this._findBasketLine(key))
  }

  /**
   * Changes a SKU's quantity in the basket by 1 or -1 or, with `replacesQuantity`, sets it to `quantity`. If this is the
   * chosen SKU, the page shows its new quantity, unless the user has entered another one that is not in the basket yet.
   */
  onSkuChange({ prop_value_id, unitno }: PickedSku, quantity: number, replacesQuantity = false) {
    const isShown = prop_value_id === this._singleSkuKey && !this.hasUnusedChange
    this._writeToBasket([{ prop_value_id, quantity }], unitno, replacesQuantity)
    if (isShown) this._showBasketLine()
  }

  /**
   * Returns the price fields of a SKU, such as `price` and `pricetype`. If the user has typed a price for this unit,
   * returns the basket line, because only this line has the typed price.
   */
  _findPriceFields(skuKey: string, unitno: number): Partial<CartProp> {
    const basketLine = this._findBasketLine(skuKey)
    const hasTypedPrice = basketLine?.pricetype === PRICE_TYPE_INPUT
    if (hasTypedPrice && basketLine.unitno === unitno) return basketLine
    const { clientprice, ...otherFields } = getPriceData(this.ware, skuKey, unitno) ?? {}
    return { ...otherFields, price: clientprice }
  }

  /**
   * Adds to the quantities in the basket or, with `replacesQuantity`, replaces them. Skips lines with the quantity 0.
   */
  _writeToBasket(lines: SkuQuantity[], unitno: number, replacesQuantity: boolean) {
    const { id, name, minorder, handorder } = this.ware
    const { unitrate } = this._unitData(unitno)
    const filledLines = lines.filter(({ quantity }) => quantity)
    const changes = filledLines.map((line) => {
      const priceFields = this._findPriceFields(line.prop_value_id, unitno)
      return {
        ware: { id, name, minorder, handorder },
        // `line` comes last, because `priceFields` may contain the old quantity from the basket.
        prop: { ...priceFields, unitno, unitrate, ...line },
      }
    })
    if (changes.length) changeBasket(this.basket, changes, replacesQuantity)
  }
}
