import { showPage } from '@/core/appDriver'
import { S2S, getCookie, secretsSaved, setCookie } from '@/core/comDriver'
import { EVENT_LOGIN } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { ParentForm } from '@/framework'
import { tipMissing } from '../tipMissing'

/** What the server hands over with a sign-in. */
export interface SignIn {
  token: string
  tenant_app_id: number
}

/** Name, password and the road of a sign-in; each form asks the server in its own way. */
export abstract class LoginBaseForm extends ParentForm {
  name = ''
  password = ''
  mustLogin = lxapp.must_login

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
    if (!this.checkData()) return
    await this.submit(async () => {
      await this.loginSuccess(await this.serverLogin())
      await lxapp.event.run(EVENT_LOGIN)
      this.trueClose()
    }, '通讯中...')
  }

  async loginSuccess({ token }: SignIn) {
    lxapp.account = this.name
    setCookie('name', this.name)
    setCookie('password', this.password)
    setCookie('token', token)
    await secretsSaved()
  }

  checkData() {
    return !tipMissing(this, [this.name, '请输入用户信息！'], [this.password, '请输入密码！'])
  }

  registClick() {
    void showPage({ page: 'regist' })
  }

  forgetClick() {
    void showPage({ page: 'forget' })
  }
}
