import { backView } from '../appDriver'
import { lxapp } from '../lxapp'
import { container } from './container'

let isAsking = false

/** Makes the phone's back key go one step back. On the first page, asks whether to close the app. */
export function registerBackKey() {
  container.bridge?.onBackKey?.(async (error) => {
    if (error) return lxapp.showError(JSON.stringify(error))
    if (isAsking) return
    const hasGoneBack = backView()
    if (hasGoneBack) return
    isAsking = true
    const isAccepted = await lxapp.showAsk('确认退出应用吗？', '即将退出应用')
    isAsking = false
    if (isAccepted) container.bridge?.closeApp()
  })
}
