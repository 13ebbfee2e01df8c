import { createReadStream } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { fileURLToPath } from 'node:url'
import { runnerImport, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { DEFAULT_PRINT_PORT } from '../src/core/constants/server.ts'
import type { DevServer } from './index'
import { createPrintTool } from './printTool.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Compiles the development server with the client's own path names. */
async function load(): Promise<DevServer> {
  const { module } = await runnerImport<{ createDevServer: () => DevServer }>(here('index.ts'), {
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': here('../src') } },
  })
  return module.createDevServer()
}

/** Another program may have the print tool's port; then there is none. */
const startPrintTool = () =>
  createPrintTool()
    .on('error', () => {})
    .listen(DEFAULT_PRINT_PORT, 'localhost')
    .unref()

const show = (file: string) => (_: IncomingMessage, response: ServerResponse) => {
  const type = file.endsWith('.js') ? 'text/javascript' : 'text/html'
  response.setHeader('Content-Type', `${type}; charset=utf-8`)
  createReadStream(here(`standins/${file}`)).pipe(response)
}

/** Serves the development server under /api beside the client, and tells who can sign in. */
export default function devServer(): Plugin {
  const serve = (vite: ViteDevServer | PreviewServer) => {
    const server = load()
    vite.middlewares.use('/api', async (request: IncomingMessage, response: ServerResponse) =>
      (await server).answer(request, response),
    )
    // The client in a stand-in for the phone's container, with scanner, camera and receipt printer.
    vite.middlewares.use('/phone/container.js', show('container.js'))
    vite.middlewares.use('/phone', show('phone.html'))
    vite.middlewares.use('/pay', show('pay.html'))
    vite.httpServer?.once('listening', startPrintTool)
    const print = vite.printUrls.bind(vite)
    vite.printUrls = () => {
      print()
      void server.then(({ signIns }) => console.log(signIns))
    }
  }
  return { name: 'development-server', configureServer: serve, configurePreviewServer: serve }
}
