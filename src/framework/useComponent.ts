import { getCurrentInstance, inject, markRaw, onBeforeUnmount, provide, type PropType } from 'vue'
import { createID } from '@/core/comDriver'
import { formKey, screenKey, type Screen, type ScreenHooks } from './screen'

/** The props that all components of the pages in `pageTable/` have in common. */
export const componentProps = {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each component knows its own settings
  param: { type: Object as PropType<Record<string, any>>, default: () => ({}) },
  /** The data source of `getPageData` that provides the component's data; empty if it has none. */
  serverMethod: { type: String, default: '' },
}

/**
 * Registers a Vue component with the form of its page. The form then loads the component's data and sends events to the
 * component. Returns the methods of the form that components often need.
 */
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
  form.addComponent(screen)
  onBeforeUnmount(() => form.removeComponent(screen))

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
