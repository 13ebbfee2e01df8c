import { reactive } from 'vue'

export interface ComponentParam {
  id: string
  enabled: boolean
  visible: boolean
  [key: string]: unknown
}

/**
 * Root of every form and control. It answers itself as a reactive object, so that its fields, and those
 * of the classes below it, are the very data its screen shows.
 */
export class Component<P extends ComponentParam = ComponentParam> {
  /** The defaults of the class chain under what the creator gave; the creator's record stays untouched. */
  param!: P

  constructor(param: object = {}) {
    const self = reactive(this) as this
    self.param = { ...self.getDefaultParam(), ...param } as P
    return self
  }

  /** Runs before the fields of a subclass exist, so it must not read them. */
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
