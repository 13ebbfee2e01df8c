/*
 * Lets people without a session register, set up a company or choose a new password, with all
 * state kept in `world`. A texted code, stored per mobile number, comes first: checking it for a
 * known number or registering with it yields a token in `world.registrants`. The calls that list
 * companies, take an invitation or create a company find the person by that token. A password
 * reset asks for the code instead. Each check throws a `Refusal` before anything is changed.
 */
import { createCompany } from '../seed/companies'
import { Refusal } from '../refusal'
import type { Person, World } from '../world'
import type { PublicMethod } from './caller'

type Data = Record<string, string>

function checkSmsCode(world: World, { mobile, code }: Data) {
  // Without the `!code` test, a request lacking a code would pass for a number that was never sent
  // one, as both sides would be undefined.
  if (!code || world.smsCodes.get(mobile) !== code) throw new Refusal('验证码错误！')
}

const findPerson = (world: World, mobile: string) =>
  world.people.find((person) => person.mobile === mobile)

function startRegistration(world: World, person: Person) {
  const token = crypto.randomUUID()
  world.registrants.set(token, person)
  return { tenant_operator_id: person.id, token }
}

function requireRegistrant(world: World, { token }: Data): Person {
  const person = world.registrants.get(token)
  if (!person) throw new Refusal('注册已过期，请重新获取验证码！')
  return person
}

/** Registration and new passwords, for people who are not signed in. */
export const accountMethods: Record<string, PublicMethod> = {
  sendSmsCode(world, data) {
    const { mobile } = data as Data
    if (!/^1\d{10}$/.test(mobile)) throw new Refusal('手机号格式不正确！')
    // `Math.random()` stays below 1, so the code runs from 1000 to 9999 and has four digits; 0.5
    // gives 5500.
    const code = String(Math.floor(1000 + Math.random() * 9000))
    world.smsCodes.set(mobile, code)
    console.log(`SMS to ${mobile}: ${code}`)
  },

  tenantOperatorCheck(world, data) {
    checkSmsCode(world, data as Data)
    const person = findPerson(world, (data as Data).mobile)
    return person ? startRegistration(world, person) : {}
  },

  tenantOperatorReg(world, data) {
    const { mobile, username, password } = data as Data
    checkSmsCode(world, data as Data)
    if (findPerson(world, mobile)) throw new Refusal('该手机号已注册！')
    const noCompanies = { memberships: [], customerOf: [] }
    const person = { id: world.nextId++, mobile, name: username, password, ...noCompanies }
    world.people.push(person)
    return startRegistration(world, person)
  },

  tenantOperatorTenantList: (world, data) =>
    requireRegistrant(world, data as Data).memberships.map(({ companyId }) => ({ id: companyId })),

  tenantOperatorInvite(world, data) {
    requireRegistrant(world, data as Data)
    if (!/^\d{4,}$/.test((data as Data).inviteno)) throw new Refusal('邀请码无效！')
  },

  tenantOperatorCreateApp(world, data) {
    const person = requireRegistrant(world, data as Data)
    const { app_id, tenantname } = data as Data
    // Ids 3 and 7 give 8. At least one company must exist, since `Math.max()` without arguments is
    // -Infinity.
    const id = Math.max(...world.companies.map((company) => company.id)) + 1
    world.companies.push(createCompany(id, tenantname, Number(app_id)))
    person.memberships.push({ companyId: id, isadmin: true, limit: [], settings: {} })
  },

  /** Sets a new password and ends all sign-ins of this person. */
  tenantOperatorForgetPwd(world, data) {
    const { mobile, password } = data as Data
    checkSmsCode(world, data as Data)
    const person = findPerson(world, mobile)
    if (!person) throw new Refusal('该手机号未注册！')
    person.password = password
    // A Map allows deleting entries during iteration, so no copy is needed.
    for (const [token, session] of world.tokens)
      if (session.person === person) world.tokens.delete(token)
  },
}
