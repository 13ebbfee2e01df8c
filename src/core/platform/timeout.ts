/** Milliseconds to wait for e.g. the container, WeChat or the browser's storage, which may never respond. */
const DEFAULT_TIMEOUT = 3000

/** Returns the result of a promise, or undefined if that takes longer than `timeout` milliseconds. */
export const withTimeout = <T>(
  promise: Promise<T>,
  timeout = DEFAULT_TIMEOUT,
): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>((resolve) => setTimeout(resolve, timeout))])

export const failAfterTimeout = <T>(
  promise: Promise<T>,
  timeout: number,
  message: string,
): Promise<T> =>
  Promise.race([
    promise,
    new Promise<never>((_, reject) => setTimeout(() => reject(new Error(message)), timeout)),
  ])
