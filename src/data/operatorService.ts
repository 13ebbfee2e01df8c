import { lxapp } from '@/core/lxapp'
import { applySettings, askUser } from './session'

const PERIOD = 2 * 60 * 1000

/**
 * Asks every two minutes whether the sign-in still holds; one that has ended elsewhere ends here too. A client stays
 * open for days: promotions that have ended meanwhile must not apply any more.
 */
export class OperatorService {
  running = false
  handle = setInterval(() => void this.check(), PERIOD)

  async check() {
    if (this.running || !lxapp.isLogin) return
    this.running = true
    try {
      const user = await askUser()
      if (user.tenant_operator?.id) applySettings(user)
    } catch {
      // Without a connection the next check tells.
    } finally {
      this.running = false
    }
  }
}
