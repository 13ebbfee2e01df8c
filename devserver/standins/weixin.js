/**
 * Stands in for WeChat's web SDK: load it before the client, in a browser that calls itself WeChat's.
 * Inside a mini program the window's name is "mini".
 */

/** Opens the pay page of a prepared payment, and tells when it has been answered or closed. */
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

/** The mini program's own pay page: it asks the server with the sign-in that it was handed. */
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
  /** A dot without its header, as some phones answer. */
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
