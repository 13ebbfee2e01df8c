/** How long the client waits for what the platform may never answer. */
const PATIENCE = 3000

/** What a promise brings, or nothing when it takes too long; the client then goes on without it. */
export const atMost = <T>(promise: Promise<T>, patience = PATIENCE): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>((resolve) => setTimeout(resolve, patience))])
