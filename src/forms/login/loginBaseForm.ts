import { showPage } from '@/core/appDriver'
import { S2S, getCookie } from '@/core/comDriver'
import { EVENT_LOGIN } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { SignIn } from '@/server/contract'
import { signIn } from '@/data'
import { COMMUNICATING, ParentForm } from '@/framework'
import { showMissingInput } from '../showMissingInput'

/** Name, password and the road of a sign-in; each form asks the server in its own way. */
export abstract class LoginBaseForm extends ParentForm {
  name = ''
  password = ''
  /** Who is signed in may leave: another company may have refused them. */
  mustLogin = lxapp.must_login && !lxapp.isLogin

  /** Only the sign-in page asks the server. */
  async serverLogin(): Promise<SignIn> {
    throw new Error('')
  }

  async loadDefault() {
    await super.loadDefault()
    this.name = lxapp.account
    this.password = S2S(getCookie('password'))
  }

  async loginClick() {
    // Phones put a space after what they complete.
    this.name = this.name.trim()
    if (!this.checkData()) return
    await this.submit(async () => {
      await signIn(this.name, this.password, await this.serverLogin())
      await lxapp.event.run(EVENT_LOGIN)
      this.trueClose()
    }, COMMUNICATING)
  }

  checkData() {
    return !showMissingInput(this, [this.name, '请输入用户信息！'], [this.password, '请输入密码！'])
  }

  registClick() {
    void showPage({ page: 'regist' })
  }

  forgetClick() {
    void showPage({ page: 'forget' })
  }
}
