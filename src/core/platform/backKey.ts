import { backView, getView } from '../appDriver'
import { lxapp } from '../lxapp'
import { container } from './container'

let asking = false

/** The phone's back key goes back one page; on the first page it asks whether to leave the app. */
export function registBackKey() {
  container.bridge?.onBackKey(async (error) => {
    if (error) return lxapp.showError(JSON.stringify(error))
    if (getView().pages.length > 1) return backView()
    if (asking) return
    asking = true
    const leave = await lxapp.showAsk('确认退出应用吗？', '即将退出应用')
    asking = false
    if (leave) container.bridge?.closeApp()
  })
}
