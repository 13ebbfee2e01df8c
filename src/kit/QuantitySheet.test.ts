/*
 * Checks whether a keypad digit replaces or extends the field's text: the preset 8 gives way to 3,
 * but a typed 12 becomes 123.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import QuantitySheet from './QuantitySheet.vue'

test.each([
  ['replaces the text that was there', undefined, '3'],
  ['is added to a text typed on a keyboard', '12', '123'],
])('the first key of the keypad %s', async (_, typed, text) => {
  const sheet = mount(QuantitySheet, { props: { show: true, caption: '数量', text: '8' } })
  const field = sheet.get('input')
  if (typed) await field.setValue(typed)
  await sheet.get('[data-key="3"]').trigger('pointerdown')
  expect(field.element.value).toBe(text)
})
