/** The body of a request to the application server. */
export interface ServerParam<Data = unknown> {
  method: string
  app_id: number
  token: string | null
  device: number
  deviceid: string
  data: Data
}

/** A response. The code 0 means success, a missing code means failure. */
export interface ServerResult<Result = unknown> {
  error_code?: number | string
  msg?: unknown
  result?: Result
}

/**
 * Returned instead of a result if the method continues as a job on the server. `checkAsyncAction` reports on the job
 * with this key.
 */
export interface JobTicket {
  async: true
  key: string
}

/** The response to `checkAsyncAction`. Once the job is done, `result` is the complete response of the method. */
export interface JobResponse extends ServerResult<ServerResult> {
  state?: number
}

/** Error codes that the client handles itself. All others except 0 are failures with a message. */
export const SIGN_IN_EXPIRED = -901001
export const JOB_RUNNING = -102004
export const SEVERAL_APPS = -101005
export const OTHER_APP_KIND = -101004

/** The data and the result of a server method. */
export interface Method<Data, Result> {
  data: Data
  result: Result
}

/** The result of a method whose result is not used. */
export type Done = unknown
