/**
 * Names of fields that are always numbers. Some responses contain them as text, and the text "0" would count as true.
 */
const numberFieldNames = new RegExp(
  [
    '(^|_|basic|bill)id$|_ID$',
    '(type|state|mode|sumto|quantity|price|rate|discount|point|date|time|unitno)$',
    '^(is|use)(?!r)|^has_',
    '^(orderno|orientation|deleted|taxation|totalpage|updateflag|getover|orderlimit)$',
  ].join('|'),
)
/**
 * Fields that stay text although their names match `numberFields`. Their values can look like numbers, but are names or
 * codes: a SKU, a batch number, an id from WeChat, or the model of goods.
 */
const textFieldNames = /^(prop_value_id|batch_id|mch_id|.*open_id|waretype)$/

const PLAIN_NUMBER = /^-?(0|[1-9]\d{0,14})(\.\d{1,8})?$/

const isNumericText = (name: string, value: unknown) =>
  typeof value === 'string' &&
  PLAIN_NUMBER.test(value) &&
  numberFieldNames.test(name) &&
  !textFieldNames.test(name)

/** Converts numeric page parameters to numbers. This is needed for parameters from the URL, which are always text. */
export const parseNumericParams = (param: object) =>
  Object.fromEntries(
    Object.entries(param).map(([name, value]) => [
      name,
      isNumericText(name, value) ? Number(value) : value,
    ]),
  )

/**
 * Parses a response. Numeric fields become numbers, `prop_value_id` becomes text, and fields with the value null are
 * left out.
 */
export const parseResponse = (response: string): unknown => JSON.parse(response, parseField)

/** `JSON.parse` calls this for each value. `this` is the record or list that contains the value. */
function parseField(this: unknown, name: string, value: unknown) {
  const isInList = Array.isArray(this)
  // `JSON.parse` leaves out a field if the result is undefined. In a list, this would leave a gap.
  if (value === null) return isInList ? null : undefined
  if (name === 'prop_value_id' && typeof value === 'number') return skuIdText(value)
  return isNumericText(name, value) ? Number(value) : value
}

/** For goods without SKUs, some responses contain the SKU id 0. The client uses an empty text instead. */
const skuIdText = (id: number) => (id === 0 ? '' : String(id))
