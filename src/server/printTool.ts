import { getPrintAddress, getPrintPort } from '@/actions'
import { NoAnswer, httpRequest } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import type { ServerResult } from '@/core/protocol'
import { resultOf } from '@/core/request'

/** A printer that is switched off gives no answer at all. */
const PRINT_TOOL_TIMEOUT = 15_000

/** What stands in an address must not lead to another port or page. */
const isHost = (address: string) => !/[\s/\\?#@:]/.test(address)

/**
 * Hands a task to the print tool on the shop's network. It answers in the server's form, but its answers
 * have no say over jobs and sign-ins there.
 */
export async function runTool(
  type: number,
  actionid: number,
  data: object,
  address = getPrintAddress(),
  port = getPrintPort(),
): Promise<unknown> {
  const unreachable = new NoAnswer('网络打印机没有应答，请检查打印设置！')
  if (!lxapp.tenant_app || !isHost(address)) throw unreachable
  const task = { type, groupid: lxapp.tenant_app.id, actionid, data }
  const request = httpRequest(`http://${address}:${port}/`, task)
  const response = await withTimeout(request, PRINT_TOOL_TIMEOUT).catch(() => undefined)
  if (!response) throw unreachable
  return resultOf(response as ServerResult)
}
