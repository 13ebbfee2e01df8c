import { reactive } from 'vue'
import { F2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { quantityPrices } from '@/trade'
import type { CartProp } from '@/data'
import { changeBasket, basketItems, type Basket } from './basket'
import {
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
 * What is chosen on the page of a ware: unit, SKUs and quantity. Quantities that were picked before are always read
 * from the basket, not stored here.
 */
export class WareChoice {
  /** Number of the chosen unit. Undefined if the ware has no list of units. */
  unitno?: number
  multiSelect = false
  orderquantity = 1

  constructor(
    readonly ware: ChosenWare,
    readonly basket: Basket,
  ) {
    const self = reactive(this) as this
    self.getDefaultData()
    self.getCartQuantity()
    return self
  }

  get basketItem() {
    return basketItems(this.basket).find(({ ware }) => String(ware.id) === String(this.ware.id))
  }

  _basketLine(key: string) {
    return this.basketItem?.props.find((line) => S2S(line.prop_value_id) === key)
  }

  /** Preselects the unit and SKU that are already in the basket, or else the default sales unit. */
  getDefaultData() {
    const { unit, prop } = this.ware
    const pickedLine = this.basketItem?.props[0]
    const salesUnit = unit.find(({ saleunit }) => S2I(saleunit) === 1)
    this.unitno = (pickedLine ?? salesUnit)?.unitno
    if (!pickedLine?.prop_value_id) return
    const valueIds = pickedLine.prop_value_id.split(',')
    for (const value of prop.flatMap(({ detail }) => detail))
      value.selected = valueIds.includes(String(value.id))
  }

  _unitData(unitno = this.unitno) {
    const unit = this.ware.unit.find((entry) => S2I(entry.unitno) === S2I(unitno))
    return {
      unitno: S2I(unit?.unitno),
      unitname: S2S(unit?.unitname ?? this.ware.unitname),
      unitrate: unit?.unitrate || 1,
    }
  }

  /** Keys of the chosen SKUs: all combinations of the chosen values that exist as a SKU of the ware. */
  getSkus(): string[] {
    const { useprop, prop, sku } = this.ware
    const kinds = prop.map(({ detail }) => detail.filter(({ selected }) => selected))
    if (!useprop || kinds.some((values) => !values.length)) return []
    const combinedKeys = skuKeys(kinds.map((values) => values.map(({ id }) => id)))
    return combinedKeys.filter((key) => sku.some(({ prop_value_id }) => prop_value_id === key))
  }

  /** Key of the chosen SKU. Empty if none or several are chosen: then price and stock of the whole ware are shown. */
  get _singleSkuKey() {
    const keys = this.getSkus()
    return keys.length === 1 ? keys[0] : ''
  }

  get unit() {
    return this._unitData()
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

  /** Quantity discounts: the lower limit and the price of each step after the first. */
  get priceSteps() {
    const isSteps = S2I(this._priceData?.pricetype) === PRICE_TYPE_STEP
    return isSteps ? quantityPrices(this._priceData?.pricedetail) : []
  }

  /** The SKUs of this ware in the basket, in the ware's order. Stock is converted to the unit of the basket line. */
  get pickedSkus() {
    return this.ware.sku.flatMap(({ prop_value_id, prop_value_name }) => {
      const line = this._basketLine(prop_value_id)
      if (!line) return []
      const { unitno, unitname, unitrate } = this._unitData(line.unitno)
      const stockquantity = getStockQuantity(this.ware, prop_value_id) / unitrate
      const { quantity } = line
      return [{ prop_value_id, prop_value_name, unitno, unitname, stockquantity, quantity }]
    })
  }

  /**
   * Shows the quantity that the basket has of the chosen SKU. After a tap on a property value (`isprop`), its unit as
   * well.
   */
  getCartQuantity(isprop = false) {
    const keys = this.getSkus()
    if (isprop && keys.length > 1) return
    const line = this._basketLine(keys[0] ?? '')
    this.orderquantity = line?.quantity ?? 1
    if (isprop && line) this.unitno = line.unitno
  }

  propClick(kindIndex: number, valueIndex: number) {
    chooseValue(this.ware.prop[kindIndex], valueIndex, this.multiSelect)
    this.getCartQuantity(true)
  }

  multiSelectChange() {
    this.multiSelect = !this.multiSelect
    if (!this.multiSelect) keepFirstSelected(this.ware.prop)
  }

  setQuantity(quantity: number) {
    this.orderquantity = Math.max(F2F(quantity, DECIMAL_QUANTITY), 0)
  }

  /** The message to show if the choice cannot be added to the basket, or an empty string. */
  get choiceError() {
    if (!this.orderquantity) return '请输入订货数量!'
    return this.ware.useprop && !this.getSkus().length ? '当前所选SKU商品无货，请重新选择' : ''
  }

  /** Sets the quantities of SKUs in the chosen unit. An empty `prop_value_id` stands for a ware without SKUs. */
  addCart(
    lines: SkuQuantity[] = [{ prop_value_id: this._singleSkuKey, quantity: this.orderquantity }],
  ) {
    this._writeToBasket(lines, this.unit.unitno, true)
  }

  /** Whether the basket has nothing of this ware, or none of the chosen SKUs. */
  get isUnpicked() {
    if (!this.basketItem) return true
    const keys = this.getSkus()
    return keys.length > 0 && !keys.some((key) => this._basketLine(key))
  }

  /** Changes the quantity of a SKU in the basket by one step, or sets it with `isSet`. The unit stays the same. */
  onSkuChange({ prop_value_id, unitno }: PickedSku, quantity: number, isSet = false) {
    this._writeToBasket([{ prop_value_id, quantity }], unitno, isSet)
  }

  /** Price of a SKU: the one that was typed for it in this unit, otherwise the listed one. */
  _priceTerms(key: string, unitno: number): Partial<CartProp> {
    const basketLine = this._basketLine(key)
    if (basketLine?.unitno === unitno && basketLine.pricetype === PRICE_TYPE_INPUT)
      return basketLine
    const { clientprice: price, ...terms } = getPriceData(this.ware, key, unitno) ?? {}
    return { ...terms, price }
  }

  _writeToBasket(lines: SkuQuantity[], unitno: number, isSet: boolean) {
    const { id, name, minorder, handorder } = this.ware
    const { unitrate } = this._unitData(unitno)
    const changes = lines
      .filter(({ quantity }) => quantity)
      .map((line) => ({
        ware: { id, name, minorder, handorder },
        prop: { ...this._priceTerms(line.prop_value_id, unitno), unitno, unitrate, ...line },
      }))
    if (changes.length) changeBasket(this.basket, changes, isSet)
  }
}
