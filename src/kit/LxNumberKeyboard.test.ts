/*
 * Presses a digit between the `pointerdown` and `click` of the next key: `next` must come first,
 * and the late click must not repeat it.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import LxNumberKeyboard from './LxNumberKeyboard.vue'

test('a digit touched while the finger still rests on "下一项" belongs to the next field', async () => {
  const keypad = mount(LxNumberKeyboard, { props: { next: true } })
  await keypad.get('.lx-number-keyboard__next').trigger('pointerdown')
  await keypad.get('[data-key="5"]').trigger('pointerdown')
  await keypad.get('.lx-number-keyboard__next').trigger('click')
  expect(keypad.emitted('input')).toEqual([['next'], ['5']])
})
