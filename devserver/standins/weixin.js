/**
 * Stands in for WeChat's web SDK. Load it before the client, in a browser with WeChat's user agent. In a window
 * named "mini", it acts like a mini program.
 */

/** Opens the pay page of a payment. When the page is closed, `onClosed` gets whether it was paid. */
function openPayPage(prepared, onClosed) {
  const page = window.open(`/pay?key=${prepared.replace('prepay_id=', '')}`, 'pay')
  let paid = false
  const listen = ({ source, data }) => {
    if (source !== page) return
    paid = data.paid
    page.close()
  }
  addEventListener('message', listen)
  const watch = setInterval(() => {
    if (!page.closed) return
    clearInterval(watch)
    removeEventListener('message', listen)
    onClosed(paid)
  }, 100)
}

/** Stands in for the pay page of the mini program. It uses the client's sign-in token, which is in its address. */
async function payInMiniProgram(address) {
  const param = JSON.parse(new URLSearchParams(address.split('?')[1]).get('param'))
  const data = { mode: 0, type: 0, billid: param.gatherbillid, sumto: param.sumto, openid: 'mini' }
  const body = { method: 'kvsThirdPayOrder', app_id: 101, token: param.token, data }
  const reply = await fetch('/api', { method: 'POST', body: JSON.stringify(body) })
  const { result } = await reply.json()
  openPayPage(result.package, () => {})
}

window.wx = {
  config() {},
  ready: (then) => then(),
  error() {},
  onMenuShareAppMessage(content) {
    window.shared = content
  },
  scanQRCode({ success }) {
    const resultStr = prompt('扫一扫')
    if (resultStr) success({ resultStr })
  },
  chooseImage: ({ success }) => success({ localIds: ['1'] }),
  /** A picture of one pixel. Like on some phones, the data has no `data:` header. */
  getLocalImgData: ({ success }) =>
    success({ localData: 'R0lGODlhAQABAIAAAAp4owAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==' }),
  chooseWXPay: ({ package: prepared, complete }) =>
    openPayPage(prepared, (paid) => complete({ errMsg: `chooseWXPay:${paid ? 'ok' : 'cancel'}` })),
  miniProgram: {
    navigateTo: ({ url }) => void payInMiniProgram(url),
    getEnv: (answer) => answer({ miniprogram: window.name === 'mini' }),
    postMessage(message) {
      window.shared = message
    },
  },
}
