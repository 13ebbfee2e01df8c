import { reactive } from 'vue'

export interface ComponentParam {
  id: string
  enabled: boolean
  visible: boolean
  [key: string]: unknown
}

/**
 * Base class of all forms and controls. The constructor returns a reactive proxy of the object. So templates update
 * when a field changes, also a field that a subclass adds.
 */
export class Component<P extends ComponentParam = ComponentParam> {
  param!: P

  constructor(param: object = {}) {
    this.param = { ...this.getDefaultParam(), ...param } as P
    return reactive(this) as this
  }

  /**
   * The default values of the parameters. This method must not read fields of a subclass: the constructor calls it
   * before these fields are initialised.
   */
  getDefaultParam(): Partial<P> {
    return { id: '', enabled: true, visible: true } as Partial<P>
  }

  get enabled() {
    return this.param.enabled
  }
  set enabled(enabled: boolean) {
    if (enabled === this.param.enabled) return
    this.param.enabled = enabled
    this.changeEnabled()
  }

  get visible() {
    return this.param.visible
  }
  set visible(visible: boolean) {
    if (visible === this.param.visible) return
    this.param.visible = visible
    this.changeVisible()
  }

  changeEnabled() {}
  changeVisible() {}
  build(_form?: unknown) {}
  clear() {}
}
