import { openPage, showPage } from '@/core/appDriver'
import type { PageParam } from '@/core/pages'
import type { Form } from '@/framework'

export interface HeaderButton {
  icon?: string
  caption?: string
  action?: string
  param?: PageParam
}

/** The names of the icons, for screen readers. */
const iconLabels: Record<string, string | undefined> = {
  add: '新增',
  back: '返回',
  cart: '购物车',
  confirm: '确定',
  confirms: '确定',
  copy: '复制',
  'coupon-new': '领券中心',
  menu: '更多',
  order: '商品列表',
  reset: '清空',
  save: '保存',
  screening: '筛选',
  search: '搜索',
  supplya: '选择应用',
  sweep: '扫码',
  system: '设置',
}

export const buttonLabel = ({ icon = '', caption }: HeaderButton) => caption ?? iconLabels[icon]

/** Maps the action of a header button to the event that the button sends to the components of the page. */
const componentEvents: Record<string, string> = {
  param: 'showParam',
  add: 'showAdd',
  save: 'showSave',
  confirm: 'showConfirm',
  popup: 'showPopup',
}

/** Lets a component return to its previous view. If no component handles the event `showBack`, closes the page. */
function goBack(form: Form, group: string) {
  const responses = form.sendEvent('showBack', { group })
  const wasHandled = responses.length > 0
  if (!wasHandled) form.trueClose()
}

type FormMethod = (this: Form) => unknown

/**
 * The form's method with this name, if there is one. Methods that every object has, such as `toString`, do not count.
 */
function formMethod(form: Form, name: string): FormMethod | undefined {
  const isBuiltIn = name in Object.prototype
  if (isBuiltIn) return
  const method = (form as unknown as Record<string, unknown>)[name]
  return typeof method === 'function' ? (method as FormMethod) : undefined
}

/**
 * Calls the form's method `name`. Without such a method, sends `name` as an event to the page's components. Lists
 * ignore events of another `group`, so a header searches or filters only its own list.
 */
export function callFormOrComponents(form: Form, name: string, group = '') {
  const method = formMethod(form, name)
  if (method) void method.call(form)
  else form.sendEvent(name, { group })
}

/** Runs the action of a header button. Actions that are not listed here are names of methods or events. */
export function runHeaderAction(form: Form, { action, param }: HeaderButton, group = '') {
  if (!action) return
  if (action === 'cancel') form.trueClose()
  else if (action === 'back') goBack(form, group)
  else if (action === 'page') void showPage({ ...param })
  else if (action === 'cart') void openPage('cartView')
  else if (Object.hasOwn(componentEvents, action))
    form.sendEvent(componentEvents[action], { group })
  else callFormOrComponents(form, action, group)
}
