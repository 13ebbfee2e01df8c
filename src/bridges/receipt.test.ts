/*
 * Pins down how a template and a record become printer text, and how values are padded to columns.
 * `fillReceipt` is tested on whole templates, `createPrintString2` on single values and `strlen`
 * on the column count that padding depends on.
 */
import { expect, test } from 'vitest'
import { createPrintString2, fillReceipt, strlen } from './receipt'

/**
 * The values are chosen for their edge cases: 0 must be printed, null leaves the placeholder
 * standing, and `$&` would insert the matched text if it were used as a plain replacement string.
 */
const record = {
  客户: '福来百货',
  单据金额: 0,
  备注: null,
  折扣: '$& 5',
  明细数据: [
    { 商品名称: '可口可乐500ml', 数量: 2, 金额: 7 },
    { 商品名称: '纸巾', 数量: 1.5, 金额: 12 },
  ],
}
/**
 * Every printed line ends in `<BR>`, so the split leaves an empty last element in the expected
 * arrays.
 */
const lines = (...template: string[]) => fillReceipt(template.join('\n'), record).split('<BR>')

test.each([
  ['a plain line', '谢谢惠顾', '谢谢惠顾'],
  ['a field', '客户：{客户}。', '客户：福来百货。'],
  ['the number 0', '{单据金额}', '0'],
  ['a field that is not in the data', '{6电话}{toString}', '{6电话}{toString}'],
  ['an empty field', '{备注}', '{备注}'],
  ['a value with special characters', '{8折扣}|{折扣}', '$& 5    |$& 5'],
  ['the same field twice', '{6客户}{6客户}', '福来百货福来百货'],
  ['a row number outside the rows', '#rownum', '{2rownum}'],
  ['a single brace', '{客户', '{客户'],
  ['a line that ends in a carriage return', '{客户}\r', '福来百货\r'],
])('%s', (_, line, printed) => expect(lines(line)).toEqual([printed, '']))

// The quantity 2 is padded to six columns before the amount 7. After the end marker, another `#明细`
// is ordinary text.
test('the part between the markers is repeated for each row, and the marker lines are left out', () => {
  expect(
    lines(
      '{客户}',
      '-- #明细 --',
      '#rownum. {商品名称}',
      '{6数量}{金额}',
      '#明细结束。',
      '共{单据金额}',
      '#明细',
    ),
  ).toEqual([
    '福来百货',
    '1 . 可口可乐500ml',
    '2     7',
    '2 . 纸巾',
    '1.5   12',
    '共0',
    '#明细',
    '',
  ])
})

test('without an end marker everything after the start is repeated; without rows nothing is', () => {
  expect(lines('头', '#明细', '{数量}', '尾')).toEqual(['头', '2', '尾', '1.5', '尾', ''])
  expect(fillReceipt('头\n#明细\n{数量}\n#明细结束\n尾', { 明细数据: [] })).toBe('头<BR>尾<BR>')
  expect(fillReceipt('头\n#明细\n{数量}', {})).toBe('头<BR>')
})

// The cut counts characters, not columns: width 8 keeps `可口可乐500m`, which has 8 characters but
// takes 12 columns. `<B>` becomes `＜B>` with 4 columns, so two spaces fill it up to 6.
test.each([
  ['a number', 2, 6, '2     '],
  ['Chinese characters take two columns', '商品', 6, '商品  '],
  ['a value that fits exactly', '商品', 4, '商品'],
  ['a long value is cut to that number of characters', '可口可乐500ml', 8, '可口可乐500m'],
  ['an empty text', '', 5, '     '],
  ['without a width', '可口可乐500ml', 0, '可口可乐500ml'],
  ['a printer command', '欠<BR>未付：0', 0, '欠＜BR>未付：0'],
  ['a printer command, measured as it is printed', '<B>', 6, '＜B>  '],
  ['line breaks and control characters', '送货\r\n\u001b@周一', 0, '送货 @周一'],
])('%s', (_, value, width, printed) => expect(createPrintString2(value, width)).toBe(printed))

test.each([
  ['abc~', 4],
  ['商，', 4],
  ['ｱﾟ', 2],
  ['Ａ', 2],
  ['', 0],
])('%s takes %i columns', (text, columns) => expect(strlen(text)).toBe(columns))
