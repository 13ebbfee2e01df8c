import type { IncomingMessage, ServerResponse } from 'node:http'

/** Draws a picture for a ware, from the address /picture/<hue>/<letter>.svg. A size in the query is ignored. */
export function sendPicture(request: IncomingMessage, response: ServerResponse) {
  const [, hue, letter] = /^\/picture\/(\d+)\/([^/?]{1,12})\.svg/.exec(request.url ?? '') ?? []
  if (!hue) {
    response.statusCode = 404
    response.end()
    return
  }
  const text = decodeURIComponent(letter).replace(/[<&]/g, '')
  response.setHeader('Content-Type', 'image/svg+xml')
  response.setHeader('Cache-Control', 'max-age=3600')
  response.end(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">` +
      `<path fill="hsl(${hue} 60% 93%)" d="M0 0h100v100H0z"/>` +
      `<text x="50" y="66" text-anchor="middle" font-size="44" font-family="sans-serif" ` +
      `fill="hsl(${hue} 55% 42%)">${text}</text></svg>`,
  )
}
