import { createServer, type Server } from 'node:http'
import { text } from 'node:stream/consumers'

/** A request of the client. `type` 5 asks what can be printed, 1 prints the bill in `data`. */
export interface PrintTask {
  type: number
  groupid?: number
  actionid: number
  data: Record<string, unknown>
}

const responseTo = ({ type }: PrintTask) =>
  [1, 2, 3, 5].includes(type)
    ? { error_code: 0, msg: '', result: null }
    : { error_code: -1, msg: '打印工具没有此功能！' }

/**
 * Stands in for the print tool, a program on a shop's computer that prints what phones send to it. Opened in a
 * browser, it shows the data of the last bill.
 */
export function createPrintTool(onTask: (task: PrintTask) => void = () => {}): Server {
  let last = '还没有打印任务。'

  return createServer(async (request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Content-Type', 'text/plain; charset=utf-8')
    if (request.method !== 'POST') return response.end(last)
    try {
      const task = JSON.parse(await text(request)) as PrintTask
      onTask(task)
      if (task.type < 4) last = JSON.stringify(task.data, undefined, 2)
      response.end(JSON.stringify(responseTo(task)))
    } catch {
      response.writeHead(400).end()
    }
  })
}
