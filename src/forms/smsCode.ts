import { checkMobile } from '@/core/comDriver'
import type { Form } from '@/framework'
import { sendSmsCode } from '@/server'

const CAPTION = '获取验证码'
/** How many seconds the user has to wait before requesting another code. */
const RESEND_INTERVAL = 60

/** Requests verification codes by SMS, at most one a minute. The button shows how many seconds are left to wait. */
export class SmsCode {
  codeCaption: string | number = CAPTION
  _secondsLeft = 0
  _timer?: ReturnType<typeof setTimeout>

  constructor(readonly form: Form) {}

  async codeClick(mobile: string) {
    if (!checkMobile(mobile)) {
      this.form.showTip('请输入正确的手机号！')
      return
    }
    if (this._secondsLeft) return
    await this.form.submit(async () => {
      await sendSmsCode(mobile)
      if (this.form.isOpen) this.codeSended(RESEND_INTERVAL)
    })
  }

  /** Counts the remaining seconds down on the button. At 0, the button shows its caption again. */
  codeSended(secondsLeft: number) {
    this._secondsLeft = secondsLeft
    this.codeCaption = secondsLeft || CAPTION
    if (secondsLeft) this._timer = setTimeout(() => this.codeSended(secondsLeft - 1), 1000)
  }

  clearTimer() {
    clearTimeout(this._timer)
    this.codeSended(0)
  }
}
