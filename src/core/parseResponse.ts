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
 * Fields that stay text although `numberFieldNames` matches their names. Their values can look like numbers, but are
 * names or codes: a SKU, a batch number, an id from WeChat, or the model of goods.
 */
const textFieldNames = /^(prop_value_id|batch_id|mch_id|.*open_id|waretype)$/

const PLAIN_NUMBER = /^-?(0|[1-9]\d{0,14})(\.\d{1,8})?$/

const isNumberField = (name: string) => numberFieldNames.test(name) && !textFieldNames.test(name)

/** Converts a text such as "12.5" to a number if the field with this name always contains a number. */
function parseNumberField(name: string, value: unknown) {
  const isNumericText = typeof value === 'string' && PLAIN_NUMBER.test(value)
  return isNumericText && isNumberField(name) ? Number(value) : value
}

/** Converts numeric page parameters to numbers. This is needed for parameters from the URL, which are always text. */
export const parseNumericParams = (param: object) =>
  Object.fromEntries(
    Object.entries(param).map(([name, value]) => [name, parseNumberField(name, value)]),
  )

/**
 * Parses a response. Numeric fields become numbers, `prop_value_id` becomes text, and fields with the value null are
 * left out.
 */
export const parseResponse = (response: string): unknown => JSON.parse(response, parseField)

/**
 * Converts one value of a response. `this` is the record or list that contains the value. If the result is undefined,
 * `JSON.parse` leaves the field out.
 */
function parseField(this: unknown, name: string, value: unknown) {
  const isInList = Array.isArray(this)
  // Lists keep null, because undefined would leave a gap.
  if (value === null && !isInList) return undefined
  if (name === 'prop_value_id' && typeof value === 'number') return skuIdText(value)
  return parseNumberField(name, value)
}

/** For goods without SKUs, some responses contain the SKU id 0. The client uses an empty text instead. */
const skuIdText = (id: number) => (id === 0 ? '' : String(id))
