/** How long the client waits for what the platform may never answer. */
const PATIENCE = 3000

/** What a promise brings, or nothing when it takes too long; the client then goes on without it. */
export const atMost = <T>(promise: Promise<T>, patience = PATIENCE): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>((resolve) => setTimeout(resolve, patience))])

/** What a promise brings; fails in words when it takes too long. */
export const inTime = <T>(promise: Promise<T>, patience: number, words: string): Promise<T> =>
  Promise.race([
    promise,
    new Promise<never>((_, fail) => setTimeout(() => fail(new Error(words)), patience)),
  ])
