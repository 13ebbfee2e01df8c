import { getCurrentInstance, inject, markRaw, onBeforeUnmount, provide, type PropType } from 'vue'
import { createID } from '@/core/comDriver'
import { formKey, screenKey, type Screen, type ScreenHooks } from './screen'

/** The settings of every screen component, as a page description gives them. */
export const componentProps = {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each component knows its own settings
  param: { type: Object as PropType<Record<string, any>>, default: () => ({}) },
  /** Name of the data source on the server; none when empty. */
  serverMethod: { type: String, default: '' },
}

/** Makes a view component a screen component: its form finds, addresses and feeds it. */
export function useComponent<Data = unknown>(
  props: { readonly serverMethod?: string },
  hooks: ScreenHooks<Data> = {},
) {
  const form = inject(formKey)!
  const instance = getCurrentInstance()
  const componentID = createID('c')

  const screen: Screen = markRaw({
    componentID,
    get serverMethod() {
      return props.serverMethod ?? ''
    },
    hooks: hooks as ScreenHooks,
    parent: inject(screenKey, undefined),
    element: () => instance?.vnode.el as Node | null,
  })
  provide(screenKey, screen)
  form.addScreen(screen)
  onBeforeUnmount(() => form.removeScreen(screen))

  return {
    componentID,
    screen,
    getForm: () => form,
    showTip: form.showTip.bind(form),
    showAsk: form.showAsk.bind(form),
    showLoading: form.showLoading.bind(form),
    hideLoading: form.hideLoading.bind(form),
    showError: form.showError.bind(form),
    showInput: form.showInput.bind(form),
    submit: form.submit.bind(form),
    finish: form.finish.bind(form),
    sendOnce: form.sendOnce.bind(form),
    read: form.read.bind(form),
  }
}
