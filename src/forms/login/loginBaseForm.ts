import { showPage } from '@/core/appDriver'
import { S2S, getCookie } from '@/core/comDriver'
import { EVENT_LOGIN } from '@/core/constants'
import { SilentStop } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { SignIn } from '@/server/contract'
import { signIn } from '@/data'
import { COMMUNICATING, ParentForm } from '@/framework'
import { checkInput } from '../checkInput'

/** What the sign-in, registration and account pages have in common. */
export abstract class LoginBaseForm extends ParentForm {
  name = ''
  password = ''
  /**
   * Whether the sign-in page hides its back button. The back key still closes the page. A signed-in user who only
   * switches companies sees the button.
   */
  mustLogin = lxapp.must_login && !lxapp.isLogin

  /** Signs in on the server. Only the sign-in page implements this: elsewhere, `loginClick` ends silently. */
  async serverLogin(): Promise<SignIn> {
    throw new SilentStop()
  }

  async loadDefault() {
    await super.loadDefault()
    this.name = lxapp.account
    this.password = S2S(getCookie('password'))
  }

  async loginClick() {
    // Phone keyboards add a space after a completed word.
    this.name = this.name.trim()
    if (!this.checkData()) return
    await this.submit(async () => {
      const { name, password } = this
      const session = await this.serverLogin()
      await signIn(name, password, session)
      await lxapp.event.run(EVENT_LOGIN)
      this.trueClose()
    }, COMMUNICATING)
  }

  checkData() {
    return checkInput(this, [this.name, '请输入用户信息！'], [this.password, '请输入密码！'])
  }

  registClick() {
    void showPage({ page: 'regist' })
  }

  forgetClick() {
    void showPage({ page: 'forget' })
  }
}
