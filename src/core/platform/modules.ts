/** What a native module answers; a failure may carry a code. */
interface Outcome {
  status: boolean
  code?: number
}

/** The container's native modules, as far as the client uses them. */
export interface ContainerModules {
  FNScanner: {
    /** Opens the scanner, which then reports each of its events; only a "success" brings a code. */
    open(
      options: { autorotation: boolean },
      report: (event?: { eventType: string; content?: string }) => void,
    ): void
  }
  wx: {
    isInstalled(): Promise<{ installed: boolean }>
    shareWebpage(page: {
      apiKey: string
      scene: 'session' | 'timeline'
      title: string
      description: string
      contentUrl: string
    }): Promise<Outcome>
  }
  qq: {
    installed(): Promise<{ status: boolean }>
    shareText(content: { text: string }): Promise<Outcome>
  }
}
