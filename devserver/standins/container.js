/**
 * Stands in for the hybrid container: load it before the client. What the client asks of it is noted in
 * `containerCalls`; `pressBack()` presses the phone's back key.
 */
const calls = (window.containerCalls = [])
const kept = JSON.parse(sessionStorage.containerKeys ?? '{}')
const keep = () => (sessionStorage.containerKeys = JSON.stringify(kept))

const modules = {
  /** What is typed is what the camera saw. */
  FNScanner: {
    open(_, report) {
      const content = prompt('扫描条码')
      report(content ? { eventType: 'success', content } : { eventType: 'cancel' })
    },
  },
}

window.container = {
  deviceId: 'phone-1',
  systemType: 'android',
  openWindow: (...window) => calls.push(['openWindow', ...window]),
  onBackKey: (pressed) => (window.pressBack = pressed),
  closeApp: () => calls.push(['closeApp']),
  cacheImage: async () => undefined,
  keyStore: {
    get: async (name) => kept[name] ?? null,
    async set(name, value) {
      kept[name] = value
      keep()
    },
    async remove(name) {
      delete kept[name]
      keep()
    },
  },
  module: (name) => modules[name],
}
