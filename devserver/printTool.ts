import { createServer, type Server } from 'node:http'
import { text } from 'node:stream/consumers'

/** What the client sends; `type` 5 asks what can be printed, 1 to 3 print the bill in `data`. */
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
 * Stands in for the print tool, the program on a shop's computer that prints what phones send it. Its own
 * page shows the last bill as it came.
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
