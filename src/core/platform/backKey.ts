import { backView } from '../appDriver'
import { lxapp } from '../lxapp'
import { container } from './container'

let asking = false

/** The phone's back key goes one step back; where there is none it asks whether to leave the app. */
export function registBackKey() {
  container.bridge?.onBackKey?.(async (error) => {
    if (error) return lxapp.showError(JSON.stringify(error))
    if (asking || backView()) return
    asking = true
    const leave = await lxapp.showAsk('确认退出应用吗？', '即将退出应用')
    asking = false
    if (leave) container.bridge?.closeApp()
  })
}
