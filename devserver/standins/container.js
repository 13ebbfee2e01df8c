/**
 * Stands in for the container, the app in which the client runs on phones. Load it before the client, or fire
 * `containerready` afterwards. `containerCalls` lists some of the client's calls, and `pressBack()` presses the phone's
 * back key.
 */
const calls = (window.containerCalls = [])
const storedKeys = JSON.parse(sessionStorage.containerKeys ?? '{}')
const persistKeys = () => (sessionStorage.containerKeys = JSON.stringify(storedKeys))

/** Shows a printed receipt, 32 columns wide, at the bottom of the screen. A tap removes it. */
function feedPaper(content) {
  const paper = document.createElement('div')
  paper.className = 'paper'
  paper.style.cssText = `position: fixed; z-index: 9999; bottom: 0; left: calc(50% - 17ch); width: 34ch;
    max-height: 90vh; overflow: auto; padding: 3ch 1ch; font: 13px/1.5 monospace; color: #222;
    background: #fffef8; box-shadow: 0 0 12px #0006`
  paper.onclick = () => paper.remove()
  for (const text of content.split('<BR>').slice(0, -1)) {
    const line = document.createElement('div')
    line.style.cssText = 'display: flex; flex-wrap: wrap; min-height: 1.5em; white-space: pre'
    for (const letter of text) {
      const cell = document.createElement('span')
      cell.textContent = letter
      cell.style.width = letter > '~' ? '2ch' : '1ch'
      line.append(cell)
    }
    paper.append(line)
  }
  document.body.append(paper)
}

function printerResult() {
  if (window.printerFault) throw new Error(window.printerFault)
  return { result: 'ok' }
}

const modules = {
  /** Asks for a barcode in a prompt instead of scanning it. */
  FNScanner: {
    open(_, report) {
      const content = prompt('扫描条码')
      report(content ? { eventType: 'success', content } : { eventType: 'cancel' })
    },
  },
  simpleBle: { open: () => calls.push(['bluetooth on']) },
  /** Fails with the message in `printerFault`, if there is one. */
  posPrinter: {
    getBluetoothPrinters: async () => [
      { name: '收银台小票机', address: '00:11:22:33:44:55', isBonded: false },
      { name: '仓库小票机', address: '00:11:22:33:44:66', isBonded: false },
    ],
    createBondToPrinter: async () => printerResult(),
    getPrinterStatus: async () => ({ online: !window.printerFault }),
    async printOnSpecifiedPrinters({ taskList }) {
      const answer = printerResult()
      for (const { content } of taskList) feedPaper(content)
      return answer
    },
  },
}

/** Returns a drawn picture in place of one from the camera or the album. */
function takePicture(caption) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 480 })
  const pen = canvas.getContext('2d')
  pen.fillStyle = '#0a78a3'
  pen.fillRect(0, 0, 480, 480)
  pen.fillStyle = '#fff'
  pen.font = '120px sans-serif'
  pen.fillText(caption, 120, 280)
  return { base64Data: canvas.toDataURL('image/jpeg') }
}

window.container = {
  deviceId: 'phone-1',
  systemType: 'android',
  openWindow(name, address) {
    calls.push(['openWindow', name, address])
    window.open(address, name)
  },
  onBackKey: (pressed) => (window.pressBack = pressed),
  closeApp: () => calls.push(['closeApp']),
  cacheImage: async () => undefined,
  getPicture: async ({ sourceType }) => takePicture(sourceType === 'camera' ? '拍照' : '相册'),
  keyStore: {
    get: async (name) => storedKeys[name] ?? null,
    async set(name, value) {
      storedKeys[name] = value
      persistKeys()
    },
    async remove(name) {
      delete storedKeys[name]
      persistKeys()
    },
  },
  module: (name) => modules[name],
}
