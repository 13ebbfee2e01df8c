import { createReadStream } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { fileURLToPath } from 'node:url'
import {
  normalizePath,
  runnerImport,
  type Plugin,
  type PreviewServer,
  type ViteDevServer,
} from 'vite'
import { DEFAULT_PRINT_PORT } from '../src/core/constants/server.ts'
import type { DevServer } from './index'
import { createPrintTool } from './printTool.ts'

const pathOf = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/**
 * Compiles and loads the development server, which imports client code as `@/…`. Also returns all files it
 * consists of.
 */
async function compileServer() {
  const index = pathOf('index.ts')
  const { module, dependencies } = await runnerImport<{ createDevServer: () => DevServer }>(index, {
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': pathOf('../src') } },
  })
  return { server: module.createDevServer(), files: [index, ...dependencies].map(normalizePath) }
}

/** Runs the print tool while the client is served. If another program uses its port, there is no print tool. */
function servePrintTool({ httpServer }: ViteDevServer | PreviewServer) {
  const tool = createPrintTool()
    .on('error', () => {})
    .unref()
  httpServer?.once('listening', () => tool.listen(DEFAULT_PRINT_PORT, 'localhost'))
  httpServer?.once('close', () => tool.close())
}

const serveFile = (file: string) => (_: IncomingMessage, response: ServerResponse) => {
  const type = file.endsWith('.js') ? 'text/javascript' : 'text/html'
  response.setHeader('Content-Type', `${type}; charset=utf-8`)
  createReadStream(pathOf(`standins/${file}`)).pipe(response)
}

/** Vite plugin: serves the development server under /api and prints the demo users. */
export default function devServer(): Plugin {
  let running: Promise<DevServer> | undefined
  let files: string[] = []

  async function start() {
    try {
      const loaded = await compileServer()
      files = loaded.files
      return loaded.server
    } catch (error) {
      // The next request compiles the server again.
      running = undefined
      throw error
    }
  }
  const server = () => (running ??= start())

  const addRoutes = (vite: ViteDevServer | PreviewServer) => {
    vite.middlewares.use('/api', (request, response, next) => {
      server()
        .then(({ handleRequest }) => handleRequest(request, response))
        .catch(next)
    })
    // /phone shows the client in a stand-in for the phone's container, with scanner, camera and receipt printer.
    vite.middlewares.use('/phone/container.js', serveFile('container.js'))
    vite.middlewares.use('/phone', serveFile('phone.html'))
    vite.middlewares.use('/pay', serveFile('pay.html'))
    servePrintTool(vite)
    const print = vite.printUrls.bind(vite)
    vite.printUrls = () => {
      print()
      void server().then(({ signIns }) => console.log(signIns))
    }
  }

  /** Stops the server when one of its files changes. The next request starts it again. */
  const restartOnChange = ({ watcher, config }: ViteDevServer) =>
    watcher.on('all', (_, file) => {
      if (!running || !files.includes(normalizePath(file))) return
      running = undefined
      config.logger.info('development server restarts, with new records and sign-ins', {
        timestamp: true,
      })
    })

  return {
    name: 'development-server',
    configureServer(vite) {
      addRoutes(vite)
      restartOnChange(vite)
    },
    configurePreviewServer: addRoutes,
  }
}
