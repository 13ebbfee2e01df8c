import { markRaw } from 'vue'
import { S2S, phone } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { PLEASE_WAIT } from '@/framework'
import {
  tenantOperatorCheck,
  tenantOperatorCreateApp,
  tenantOperatorInvite,
  tenantOperatorReg,
  tenantOperatorTenantList,
} from '@/server'
import type { Registrant } from '@/server/contract'
import { LoginBaseForm } from '../login/loginBaseForm'
import { SmsCode } from '../smsCode'
import { checkInput } from '../checkInput'
import RegistPage from './RegistPage.vue'

/** Values of `company_state`: whether the user joins an existing company or creates a new one. */
const JOIN = 0
const CREATE = 1

/** The user enters a phone number and the code that was sent to it by SMS. */
const PHONE_STEP = 0
/** A new user enters a name and a password. */
const ACCOUNT_STEP = 1
/** The user joins or creates a company. */
const COMPANY_STEP = 2

/** Sent as the company's id to create a new company. */
const NEW_COMPANY = 0
/** Sent as trade, province, city and area of a new company, because the user is not asked for them. */
const EMPTY_DETAILS = ['', '', '', ''] as const

/** Registration: confirm the phone number, create an account if the number is new, then join or create a company. */
export class AppForm extends LoginBaseForm {
  step = PHONE_STEP
  mobile = ''
  code = ''
  accountName = ''
  password1 = ''
  password2 = ''
  company_state = JOIN
  tenant_app_no = S2S(lxapp.tenant_app_no)
  invite_no = S2S(lxapp.invite_no)
  company_name = ''
  company_count = 0
  /** The registering user. The `token` in this record permits only the registration: the user is not signed in. */
  _registrant: Registrant = {}
  sms = new SmsCode(this)

  content = markRaw(RegistPage)

  codeClick() {
    return this.sms.codeClick(this.mobile)
  }

  async confirmClick() {
    const { mobile, code } = this
    const isValid = checkInput(
      this,
      [mobile, '请输入手机号！'],
      [code, '请输入验证码！'],
      [phone(mobile), '手机号格式不正确！'],
    )
    if (!isValid) return
    await this.submit(async () => {
      const registrant = await tenantOperatorCheck(mobile, code)
      if (registrant?.tenant_operator_id) this.showStepThree(registrant)
      else this.step = ACCOUNT_STEP
    })
    if (this.step === COMPANY_STEP) await this.showStepThrees()
  }

  async accountClick() {
    const isValid = checkInput(
      this,
      [this.accountName, '请输入姓名！'],
      [this.password1, '请输入密码！'],
      [this.password1 === this.password2, '两次输入的密码不一样！'],
    )
    if (!isValid) return
    await this.submit(async () => {
      const registrant = await this.createAccount()
      this.showStepThree(registrant)
    })
    if (this.step === COMPANY_STEP) await this.showStepThrees()
  }

  async createAccount(): Promise<Registrant> {
    const { mobile, code, accountName, password1 } = this
    const loadAccount = () => tenantOperatorCheck(mobile, code)
    try {
      const created = await tenantOperatorReg(mobile, code, accountName, password1)
      if (created?.tenant_operator_id) return created
    } catch (error) {
      // The account may exist despite the error: the response to an attempt to create it may have been lost.
      const existing = await loadAccount().catch(() => undefined)
      if (existing?.tenant_operator_id) return existing
      throw error
    }
    return loadAccount()
  }

  /** Shows the step in which the user joins or creates a company. */
  showStepThree(registrant: Registrant) {
    this._registrant = registrant
    this.company_state = lxapp.tenant_app_no ? JOIN : CREATE
    this.step = COMPANY_STEP
  }

  /** In the company step, shows how many companies the user has joined already. */
  async showStepThrees() {
    await this.read(() => this.loadCompanyCount(), PLEASE_WAIT)
  }

  async loadCompanyCount() {
    const { token, tenant_operator_id } = this._registrant
    const companies = await tenantOperatorTenantList(token, tenant_operator_id)
    this.company_count = companies?.length ?? 0
    return this.company_count
  }

  companyClick() {
    return this.company_state === JOIN ? this.joinCompany() : this.createCompany()
  }

  async joinCompany() {
    const isValid = checkInput(
      this,
      [this.tenant_app_no, '请输入企业号！'],
      [this.invite_no, '请输入邀请码！'],
    )
    if (!isValid) return
    if (this.company_count) {
      const wantsAnother = await this.showAsk('您已加入应用，是否继续')
      if (!wantsAnother) return
    }
    await this.submitAndClose(async ({ token }) => {
      await tenantOperatorInvite(token, this.invite_no)
      return '申请加入企业成功，请等待管理员审核！'
    })
  }

  async createCompany() {
    const isValid = checkInput(this, [this.company_name, '请输入公司名称！'])
    if (!isValid) return
    await this.submitAndClose(async ({ token, tenant_operator_id: id }) => {
      // If the response gets lost, `find` compares the new number of companies with this number.
      const countBefore = await this.loadCompanyCount().catch(() => this.company_count)
      const { app_id } = lxapp
      const { outcome } = await this.sendOnce({
        send: () =>
          tenantOperatorCreateApp(
            token,
            id,
            app_id,
            NEW_COMPANY,
            this.company_name,
            ...EMPTY_DETAILS,
          ),
        // A higher count can also come from another device. So the user decides whether to retry.
        find: async () => ((await this.hasMoreCompaniesThan(countBefore)) ? 'unsure' : undefined),
      })
      return outcome === 'unsure' ? '' : '注册成功！'
    })
  }

  async hasMoreCompaniesThan(countBefore: number) {
    const countNow = await this.loadCompanyCount()
    return countNow > countBefore
  }

  /** Runs `send` with the user's token, shows the message returned by `send`, and closes the page. */
  async submitAndClose(send: (registrant: Required<Registrant>) => Promise<string>) {
    const { token, tenant_operator_id } = this._registrant
    if (!token || !tenant_operator_id || !lxapp.app_id) return
    await this.submit(async () => {
      const message = await send({ token, tenant_operator_id })
      if (message) this.showTip(message)
      this.trueClose()
    })
  }

  backClick() {
    if (this.step === PHONE_STEP) this.trueClose()
    else this.step = PHONE_STEP
  }

  closeForm() {
    this.sms.clearTimer()
    super.closeForm()
  }
}
