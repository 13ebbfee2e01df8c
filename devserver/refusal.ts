import { SIGN_IN_EXPIRED } from '@/core/protocol'

/** An answer with an error code and a message for the operator. */
export class Refusal extends Error {
  constructor(
    readonly msg: unknown,
    readonly code = -1,
  ) {
    super(String(msg))
  }
}

/** For who is not signed in, or no longer. */
export class SignInNeeded extends Refusal {
  constructor() {
    super('登录已过期，请重新登录！', SIGN_IN_EXPIRED)
  }
}
