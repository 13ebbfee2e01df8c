/** An answer with an error code and a message for the operator. */
export class Refusal extends Error {
  constructor(
    readonly msg: unknown,
    readonly code = -1,
  ) {
    super(String(msg))
  }
}
