/** The envelope of a call to the application server. */
export interface ServerParam<Data = unknown> {
  method: string
  app_id: number
  token: string | null
  device: number
  deviceid: string
  data: Data
}

/** A reply; 0 is success, a reply without a code is a failure. */
export interface ServerResult<Result = unknown> {
  error_code?: number | string
  msg?: unknown
  result?: Result
}

/** In place of a result: the method goes on as a job, to be asked after under `key`. */
export interface JobTicket {
  async: true
  key: string
}

/** The answer to `checkAsyncAction`; once done, `result` is the whole reply of the job. */
export interface JobResponse extends ServerResult<ServerResult> {
  state?: number
}

/** Codes that the client acts on; any other but 0 is a failure with a message. */
export const SIGN_IN_EXPIRED = -901001
export const JOB_RUNNING = -102004
export const SEVERAL_APPS = -101005
export const OTHER_APP_KIND = -101004

/** What a method takes and gives. */
export interface Method<Data, Result> {
  data: Data
  result: Result
}

/** The server says nothing that is read. */
export type Done = unknown
