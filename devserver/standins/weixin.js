/**
 * Stands in for WeChat's web SDK: load it before the client, in a browser that calls itself WeChat's.
 * Inside a mini program the window's name is "mini".
 */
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
  miniProgram: {
    getEnv: (answer) => answer({ miniprogram: window.name === 'mini' }),
    postMessage(message) {
      window.shared = message
    },
  },
}
