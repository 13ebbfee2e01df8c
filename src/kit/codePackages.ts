export { toCanvas } from 'qrcode'
export { default as drawBars } from 'jsbarcode'
