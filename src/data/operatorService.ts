import { formatDate } from '@/core/comDriver'
import { EVENT_NEW_DAY } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { applySettings, askUser } from './session'

const CHECK_INTERVAL = 2 * 60 * 1000

const today = () => formatDate(new Date())

/**
 * Asks every two minutes whether the sign-in still holds; one that has ended elsewhere ends here too. A client stays
 * open for days: promotions that have ended meanwhile must not apply any more, and what is shown as today's has to be.
 */
export class OperatorService {
  running = false
  handle = setInterval(() => void this.check(), CHECK_INTERVAL)
  /** When the last check has succeeded. */
  lastCheck = Date.now()
  /** The day that was told last. */
  day = today()

  constructor() {
    document.addEventListener('visibilitychange', () => void this.checkAfterSleep())
    addEventListener('online', () => void this.checkAfterSleep())
  }

  /** A phone that slept has not asked, and may be awake before its network is. */
  async checkAfterSleep() {
    const isLate = Date.now() - this.lastCheck > CHECK_INTERVAL || this.day !== today()
    if (isLate && !document.hidden) await this.check()
  }

  async check() {
    if (this.running || !lxapp.isLogin) return
    this.running = true
    try {
      const user = await askUser()
      if (!user.tenant_operator?.id) return
      applySettings(user)
      this.lastCheck = Date.now()
      this.announceNewDay()
    } catch {
      // Without a connection the next check tells.
    } finally {
      this.running = false
    }
  }

  /** Told by a check and not by a clock: a phone wakes before its network does. It waits for who looks at the client. */
  announceNewDay() {
    const lastDay = today()
    if (document.hidden || lastDay === this.day) return
    this.day = lastDay
    void lxapp.event.run(EVENT_NEW_DAY)
  }
}
