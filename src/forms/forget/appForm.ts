import { markRaw } from 'vue'
import { ParentForm } from '@/framework'
import { tenantOperatorForgetPwd } from '@/server'
import { SmsCode } from '../smsCode'
import { checkInput } from '../checkInput'
import ForgetPage from './ForgetPage.vue'

/** Sets a new password. An SMS code proves that the phone number is the user's own. */
export class AppForm extends ParentForm {
  mobile = ''
  code = ''
  password = ''
  password2 = ''
  sms = new SmsCode(this)

  content = markRaw(ForgetPage)

  codeClick() {
    return this.sms.codeClick(this.mobile)
  }

  /** Returns whether all fields are valid. If not, shows a message. */
  checkData() {
    return checkInput(
      this,
      [this.mobile, '请输入手机号！'],
      [this.code, '请输入验证码！'],
      [this.password, '请输入密码！'],
      [this.password === this.password2, '两次输入的密码不一样！'],
    )
  }

  async saveClick() {
    if (!this.checkData()) return
    const { mobile, code, password } = this
    await this.submit(async () => {
      await tenantOperatorForgetPwd(mobile, code, password)
      this.showTip('密码修改成功！')
      this.trueClose()
    })
  }

  closeForm() {
    this.sms.clearTimer()
    super.closeForm()
  }
}
