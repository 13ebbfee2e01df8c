/*
 * Mounts the tracking block of a packed delivery and checks its text selection after focus.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { PlqOutBillWorker } from '@/bill'
import { loaded } from '@/bill/testBill'
import TrackingBlock from './TrackingBlock.vue'

test('a tracking number is selected on focus, so that a scan replaces it', async () => {
  const bill = loaded(PlqOutBillWorker, 15004, { id: 1, billstate: 5 })
  bill.controls.expressno.text = 'SF1'
  // An input can only take focus while it is in the document, so the block is attached and finally
  // unmounted.
  const block = mount(TrackingBlock, { props: { bill }, attachTo: document.body })
  const input = block.get('input').element
  input.focus()
  expect([input.selectionStart, input.selectionEnd]).toEqual([0, 3])
  block.unmount()
})
