import { SIGN_IN_EXPIRED } from '@/core/protocol'

/** Thrown by a method to respond with an error code and a message for the user. */
export class Refusal extends Error {
  constructor(
    readonly msg: unknown,
    readonly code = -1,
  ) {
    super(String(msg))
  }
}

/** The method needs a sign-in, but there is none or it has expired. */
export class SignInNeeded extends Refusal {
  constructor() {
    super('登录已过期，请重新登录！', SIGN_IN_EXPIRED)
  }
}
