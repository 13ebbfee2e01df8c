/*
 * Resets a form around the field's input, which puts back the input's default value. That default
 * must therefore follow `modelValue`, also after it changes.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import LxField from './LxField.vue'

test('a field that the browser sets back on return still shows what it holds', async () => {
  const field = mount(LxField, { props: { title: '收款金额', amount: true, modelValue: '100' } })
  const { element } = field.get('input')
  const form = document.createElement('form')
  form.append(element)
  form.reset()
  expect(element.value).toBe('100')
  await field.setProps({ modelValue: '150' })
  form.reset()
  expect(element.value).toBe('150')
})
