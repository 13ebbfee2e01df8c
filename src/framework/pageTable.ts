/** A page made of screen components. */
export interface PageDescription {
  hasHeader?: boolean
  hasFooter?: boolean
  components: ComponentDescription[]
}

export interface ComponentDescription {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each component has settings of its own
  param: { type: string; serverMethod?: string; spaceBottom?: boolean; [key: string]: any }
}

export function getPageDescription(_page: string, _param: object): PageDescription | undefined {
  return undefined
}
