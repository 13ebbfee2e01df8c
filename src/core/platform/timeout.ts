/** How long the client waits for what the platform may never answer. */
const DEFAULT_TIMEOUT = 3000

/** What a promise brings, or nothing when it takes too long; the client then goes on without it. */
export const withTimeout = <T>(
  promise: Promise<T>,
  timeout = DEFAULT_TIMEOUT,
): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>((resolve) => setTimeout(resolve, timeout))])

/** What a promise brings; fails in words when it takes too long. */
export const failAfterTimeout = <T>(
  promise: Promise<T>,
  timeout: number,
  message: string,
): Promise<T> =>
  Promise.race([
    promise,
    new Promise<never>((_, reject) => setTimeout(() => reject(new Error(message)), timeout)),
  ])
