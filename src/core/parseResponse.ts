/**
 * What is a number in every record of the server, by the ends of the names: some answers bring it as text,
 * and a text "0" would count as something.
 */
const numberFields = new RegExp(
  [
    '(^|_|basic|bill)id$|_ID$',
    '(type|state|mode|sumto|quantity|price|rate|discount|point|date|time|unitno)$',
    '^(is|use)(?!r)|^has_',
    '^(orderno|orientation|deleted|taxation|totalpage|updateflag|getover|orderlimit)$',
  ].join('|'),
)
/** Keys put together from several ids, those that others give out, and the model of a ware. */
const textFields = /^(prop_value_id|batch_id|mch_id|.*open_id|waretype)$/

const PLAIN_NUMBER = /^-?(0|[1-9]\d{0,14})(\.\d{1,8})?$/

const isNumericText = (name: string, value: unknown) =>
  typeof value === 'string' &&
  PLAIN_NUMBER.test(value) &&
  numberFields.test(name) &&
  !textFields.test(name)

/** The parameters of a page: where an address has told them all are text, also what is a number. */
export const parseNumericParams = (param: object) =>
  Object.fromEntries(
    Object.entries(param).map(([name, value]) => [
      name,
      isNumericText(name, value) ? Number(value) : value,
    ]),
  )

/** Reads an answer: its numbers are numbers, its keys texts, and members without a value are not there. */
export const parseResponse = (response: string): unknown =>
  JSON.parse(response, function (this: unknown, name: string, value: unknown) {
    if (isNumericText(name, value)) return Number(value)
    if (name === 'prop_value_id' && typeof value === 'number') return value ? String(value) : ''
    return value === null && !Array.isArray(this) ? undefined : value
  })
