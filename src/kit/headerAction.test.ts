/*
 * Checks which outcome runHeaderAction picks for an action: an event to the components, a method
 * of the form, closing the page, opening another one, or nothing. Each test starts with a new form
 * and new stubs, so no recorded calls carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { Event } from '@/core/event'
import { Form } from '@/framework'
import { runHeaderAction } from './headerAction'

class PageForm extends Form {
  scanAction = vi.fn()
}

let form: PageForm
beforeEach(() => {
  lxapp.event = new Event()
  lxapp.openPage = vi.fn(async () => undefined)
  form = new PageForm()
  vi.spyOn(form, 'sendEvent')
  vi.spyOn(form, 'trueClose')
})

// The last two names exist on every object, so formMethod skips them and they go out as events.
test.each([
  ['param', 'showParam'],
  ['confirm', 'showConfirm'],
  ['config', 'config'],
  ['copy', 'copy'],
  ['reset', 'reset'],
  ['searchChange', 'searchChange'],
  ['toString', 'toString'],
  ['constructor', 'constructor'],
])('action "%s" sends the components the event "%s"', (action, event) => {
  runHeaderAction(form, { action }, 'g')
  expect(form.sendEvent).toHaveBeenCalledWith(event, { group: 'g' })
})

test('the back button closes the page, unless a component has handled the event', () => {
  // Answers only the first call. The second reaches the real method, whose response must be empty
  // for the page to close.
  vi.mocked(form.sendEvent).mockReturnValueOnce([true])
  runHeaderAction(form, { action: 'back' }, 'g')
  expect(form.sendEvent).toHaveBeenCalledWith('showBack', { group: 'g' })
  expect(form.trueClose).not.toHaveBeenCalled()
  runHeaderAction(form, { action: 'back' })
  expect(form.trueClose).toHaveBeenCalledWith()
})

test('actions call a method of the form, close the page or open another one', () => {
  runHeaderAction(form, { action: 'scanAction' })
  expect(form.scanAction).toHaveBeenCalledWith()
  runHeaderAction(form, { action: 'cancel' })
  expect(form.trueClose).toHaveBeenCalledWith()
  runHeaderAction(form, { action: 'cart' })
  expect(lxapp.openPage).toHaveBeenCalledWith({ page: 'cartView', dyncMode: true })
  runHeaderAction(form, {})
  expect(form.sendEvent).not.toHaveBeenCalled()
})
