import { openPage, showPage } from '@/core/appDriver'
import type { PageParam } from '@/core/pages'
import type { Form } from '@/framework'

export interface HeaderButton {
  icon?: string
  caption?: string
  action?: string
  param?: PageParam
}

/** What the icon of a header button says aloud. */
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

/** Actions that the components of the page answer as a form event. */
const componentEvents: Record<string, string> = {
  param: 'showParam',
  add: 'showAdd',
  save: 'showSave',
  confirm: 'showConfirm',
  popup: 'showPopup',
}

/** The arrow undoes an inner step where a component of the page answers that there was one, else it leaves. */
function goBack(form: Form, group: string) {
  if (!form.sendEvent('showBack', { group }).length) form.trueClose()
}

type FormMethod = (this: Form) => unknown

/** An operation of the form itself; what every object has does not count. */
function formMethod(form: Form, name: string): FormMethod | undefined {
  const member =
    name in Object.prototype ? undefined : (form as unknown as Record<string, unknown>)[name]
  return typeof member === 'function' ? (member as FormMethod) : undefined
}

/** Calls the form's operation of that name, or tells the components of the page. */
export function callFormOrComponents(form: Form, name: string, group = '') {
  const member = formMethod(form, name)
  if (member) void member.call(form)
  else form.sendEvent(name, { group })
}

/** What a tap on a header button does. */
export function runHeaderAction(form: Form, { action, param }: HeaderButton, group = '') {
  if (!action) return
  if (action === 'cancel') form.trueClose()
  else if (action === 'back') goBack(form, group)
  else if (Object.hasOwn(componentEvents, action))
    form.sendEvent(componentEvents[action], { group })
  else if (action === 'page') void showPage({ ...param })
  else if (action === 'cart') void openPage('cartView')
  else callFormOrComponents(form, action, group)
}
