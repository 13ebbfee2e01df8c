import type { IncomingMessage, ServerResponse } from 'node:http'
import { fileURLToPath } from 'node:url'
import { runnerImport, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import type { DevServer } from './index'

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

/** Serves the development server under /api beside the client, and tells who can sign in. */
export default function devServer(): Plugin {
  const serve = (vite: ViteDevServer | PreviewServer) => {
    const server = load()
    vite.middlewares.use('/api', async (request: IncomingMessage, response: ServerResponse) =>
      (await server).answer(request, response),
    )
    const print = vite.printUrls.bind(vite)
    vite.printUrls = () => {
      print()
      void server.then(({ signIns }) => console.log(signIns))
    }
  }
  return { name: 'development-server', configureServer: serve, configurePreviewServer: serve }
}
