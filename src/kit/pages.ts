declare module '@/core/pages' {
  interface Pages {
    /** Selects from a few fixed items. The result is the id of one item, or with `multi` a list of items. */
    simpleSelect: {
      param: {
        items: { id: number; name: string }[]
        value?: unknown
        multi?: boolean
      }
      form: { caption?: string }
      result: { value: unknown }
    }
  }
}

export {}
