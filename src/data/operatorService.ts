import { formatDate } from '@/core/comDriver'
import { EVENT_NEW_DAY } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { applySettings, askUser } from './session'

const CHECK_INTERVAL = 2 * 60 * 1000

const today = () => formatDate(new Date())

/**
 * Checks every two minutes whether the user is still signed in; if the sign-in has ended elsewhere, it ends here too.
 * The client stays open for days, so this also updates promotions and announces a new day to pages that show today's
 * figures.
 */
export class OperatorService {
  running = false
  handle = setInterval(() => void this.check(), CHECK_INTERVAL)
  /** Time of the last successful check. */
  lastCheck = Date.now()
  /** The day that was announced last. */
  day = today()

  constructor() {
    document.addEventListener('visibilitychange', () => void this.checkAfterSleep())
    addEventListener('online', () => void this.checkAfterSleep())
  }

  /**
   * No checks run while a phone sleeps. So this is called when the client becomes visible again, and when the network
   * is back, which may be later.
   */
  async checkAfterSleep() {
    const isCheckOverdue = Date.now() - this.lastCheck > CHECK_INTERVAL
    const isNewDay = this.day !== today()
    if (!document.hidden && (isCheckOverdue || isNewDay)) await this.check()
  }

  async check() {
    if (this.running || !lxapp.isLogin) return
    this.running = true
    try {
      const user = await askUser()
      const isSignedIn = !!user.tenant_operator?.id
      if (!isSignedIn) return
      applySettings(user)
      this.lastCheck = Date.now()
      this.announceNewDay()
    } catch {
      // Without a connection, the next check follows in two minutes.
    } finally {
      this.running = false
    }
  }

  /**
   * Called after a successful check, since pages reload their data on a new day and need the network for it. In a hidden
   * client, the announcement waits until the user returns.
   */
  announceNewDay() {
    const currentDay = today()
    if (document.hidden || currentDay === this.day) return
    this.day = currentDay
    void lxapp.event.run(EVENT_NEW_DAY)
  }
}
