import { getPrintAddress, getPrintPort } from '@/actions'
import { NoAnswer, httpRequest } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import type { ServerResult } from '@/core/protocol'
import { resultOf } from '@/core/request'

/** How many milliseconds to wait for a response. A print tool that is switched off never sends one. */
const PRINT_TOOL_TIMEOUT = 15_000

/** Whether the text is only a host name, without a port or path. */
const isHostName = (address: string) => !/[\s/\\?#@:]/.test(address)

/**
 * Sends a task to the print tool, a program in the shop's network that prints for the client. `type` is the kind of
 * task, and `actionid` the type of the bill to print. The responses have the same format as those of the application
 * server.
 */
export async function runTool(
  type: number,
  actionid: number,
  data: object,
  address = getPrintAddress(),
  port = getPrintPort(),
): Promise<unknown> {
  const unreachable = new NoAnswer('网络打印机没有应答，请检查打印设置！')
  if (!lxapp.tenant_app || !isHostName(address)) throw unreachable
  const task = { type, groupid: lxapp.tenant_app.id, actionid, data }
  const request = httpRequest(`http://${address}:${port}/`, task)
  const response = await withTimeout(request, PRINT_TOOL_TIMEOUT).catch(() => undefined)
  if (!response) throw unreachable
  // `checkResult` would sign the user out after certain errors. The print tool must not cause this.
  return resultOf(response as ServerResult)
}
