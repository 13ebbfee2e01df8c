import { lxapp } from '@/core/lxapp'
import { askUser } from './session'

const PERIOD = 2 * 60 * 1000

/** Asks every two minutes whether the sign-in still holds; one that has ended elsewhere ends here too. */
export class OperatorService {
  running = false
  handle = setInterval(() => void this.check(), PERIOD)

  async check() {
    if (this.running || !lxapp.isLogin) return
    this.running = true
    try {
      await askUser()
    } catch {
      // Without a connection the next check tells.
    } finally {
      this.running = false
    }
  }
}
