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

test.each([
  ['param', 'showParam'],
  ['confirm', 'showConfirm'],
  ['config', 'config'],
  ['copy', 'copy'],
  ['reset', 'reset'],
  ['searchChange', 'searchChange'],
  ['toString', 'toString'],
  ['constructor', 'constructor'],
])('"%s" tells the components "%s"', (action, event) => {
  runHeaderAction(form, { action }, 'g')
  expect(form.sendEvent).toHaveBeenCalledWith(event, { group: 'g' })
})

test('the arrow leaves the page, but where it has undone an inner step', () => {
  vi.mocked(form.sendEvent).mockReturnValueOnce([true])
  runHeaderAction(form, { action: 'back' }, 'g')
  expect(form.sendEvent).toHaveBeenCalledWith('showBack', { group: 'g' })
  expect(form.trueClose).not.toHaveBeenCalled()
  runHeaderAction(form, { action: 'back' })
  expect(form.trueClose).toHaveBeenCalledWith()
})

test('an operation of the form is called, a page closed or opened', () => {
  runHeaderAction(form, { action: 'scanAction' })
  expect(form.scanAction).toHaveBeenCalledWith()
  runHeaderAction(form, { action: 'cancel' })
  expect(form.trueClose).toHaveBeenCalledWith()
  runHeaderAction(form, { action: 'cart' })
  expect(lxapp.openPage).toHaveBeenCalledWith({ page: 'cartView', dyncMode: true })
  runHeaderAction(form, {})
  expect(form.sendEvent).not.toHaveBeenCalled()
})
