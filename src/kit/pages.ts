declare module '@/core/pages' {
  interface Pages {
    /** One of a few fixed values, or with `multi` several; answers the id, or the chosen items. */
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
