/** The body of a request to the application server. */
export interface ServerParam<Data = unknown> {
  method: string
  app_id: number
  token: string | null
  device: number
  deviceid: string
  data: Data
}

/** A response of the application server. The error code 0 means success. A missing code means failure. */
export interface ServerResult<Result = unknown> {
  error_code?: number | string
  msg?: unknown
  result?: Result
}

/**
 * Server methods that take long return this ticket instead of their result and continue as a job on the server. The
 * method `checkAsyncAction` returns the state of the job with this key.
 */
export interface JobTicket {
  async: true
  key: string
}

/** The response to `checkAsyncAction`. Once the job is done, `result` is the complete response of the job. */
export interface JobResponse extends ServerResult<ServerResult> {
  state?: number
}

/** Error codes to which the client reacts. For other errors, the client only shows the message of the response. */
export const SIGN_IN_EXPIRED = -901001
export const JOB_RUNNING = -102004
export const SEVERAL_APPS = -101005
export const OTHER_APP_KIND = -101004

/** What a server method receives (`data`) and what it returns. The methods are listed in `src/server/contract`. */
export interface Method<Data, Result> {
  data: Data
  result: Result
}

/** Result type for server methods whose result the client does not use. */
export type Done = unknown
