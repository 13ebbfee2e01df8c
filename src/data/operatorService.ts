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
  /** When the server last confirmed the sign-in. */
  lastCheck = Date.now()
  /** The day whose data the pages show. */
  day = today()

  constructor() {
    document.addEventListener('visibilitychange', () => void this.checkIfOverdue())
    addEventListener('online', () => void this.checkIfOverdue())
  }

  /** Checks the sign-in at once on a new day, or if regular checks were missed, e.g. while the phone was asleep. */
  async checkIfOverdue() {
    const isCheckOverdue = Date.now() - this.lastCheck > CHECK_INTERVAL
    const isNewDay = this.day !== today()
    if (!document.hidden && (isCheckOverdue || isNewDay)) await this.check()
  }

  /** Checks whether the user is still signed in, and updates the company's settings and the user's rights. */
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
      // There may be no connection. The next regular check tries again.
    } finally {
      this.running = false
    }
  }

  /**
   * On a new day, runs `EVENT_NEW_DAY`, so that pages can reload. Call this after a successful request, which shows that
   * there is a connection. If the user is in another app or tab, the event runs when the user returns.
   */
  announceNewDay() {
    const currentDay = today()
    if (document.hidden || currentDay === this.day) return
    this.day = currentDay
    void lxapp.event.run(EVENT_NEW_DAY)
  }
}
