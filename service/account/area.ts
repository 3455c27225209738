/*
 * Registers the routes by which students sign up, sign in, ask for SMS codes and change their
 * password, number and profile. `register` first sets up the student records, the codes and the
 * launch key, which the handlers then share with `control.areas.account`. A password, a code or a
 * signed link leads to `sessions.start`; handlers for somebody already signed in get the id from
 * `student(request)`. Refusals are thrown, as a `ServiceError` with a status or as a `refusal`
 * with a code.
 */
import { randomBytes } from 'node:crypto'
import { inputPatterns, isPhoneLike } from '#common/input-rules'
import { SmsType } from '#common/school/sms-type'
import { ok, refusal, ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { isAvatar, registerAvatars } from './avatars'
import { isSigned, type LaunchRecord, signLaunch } from './launch-link'
import { SmsCodes, smsTypeNames } from './sms-codes'
import { randomDigits, Students } from './students'

/** Students and SMS codes, for tests and for the person who runs the service. */
export interface AccountControl {
  /**
   * The same objects that the routes use: a student added here can sign in at once.
   */
  students: Students
  codes: SmsCodes
  /** Account and password of the first student; the password is known only at the start that has made it. */
  first: { id: number; mobile: string; password?: string }
  /** Signature by which another site may open the client as one of its students. */
  signLaunch(record: LaunchRecord): string
}

/**
 * Adds to the interface of the core, so that `control.areas.account` has its type without the core
 * importing this area.
 */
declare module '../core/control' {
  interface AreaControls {
    account: AccountControl
  }
}

declare module '../core/shared-records' {
  interface SharedRecords {
    /** What a student is told of himself. */
    profile: { id: number }
  }
}

type Form = { Body: Record<string, unknown> | undefined }

/** The fields of a form as texts; absent ones are empty. */
function texts<Name extends string>(body: Form['Body'], ...names: Name[]): Record<Name, string> {
  // Null counts as absent, and a missing body gives empty texts throughout. A number is turned
  // into text: 7 becomes '7'.
  return Object.fromEntries(names.map(name => [name, String(body?.[name] ?? '')])) as Record<Name, string>
}

/** Refuses a new password that does not have the right form or was not repeated alike. */
function checkNewPassword(password: string, repeated: string): void {
  if (!inputPatterns.password.test(password)) throw new ServiceError(400, '密码格式不正确')
  if (password !== repeated) throw new ServiceError(400, '两次输入的密码不一致')
}

export const account: Area = {
  name: 'account',
  register(context) {
    const { app, control, fields, sessions, store, student, now } = context
    const students = new Students(store)
    const codes = new SmsCodes(now)
    // 24 random bytes make 32 characters. The key belongs in the store because links signed with
    // one key do not fit another.
    const { launch } = store.table('keys', () => ({ launch: randomBytes(24).toString('base64url') }))
    store.changed('keys')
    control.areas.account = {
      students,
      codes,
      first: firstAccount(students),
      signLaunch: record => signLaunch(record, launch),
    }

    // Passes on three fields of the record, not the mobile number. An unknown id gives them as
    // undefined instead of throwing.
    fields.add('classmate', ({ id }) => {
      const { name, nickname, avatar_url } = students.get(id) ?? {}
      return { name, nickname, avatar_url }
    })

    /** Sends a code, or tells why this number gets none; an answer is what the student reads. */
    function sendCode(mobile: string, type: number): string | undefined {
      if (!isPhoneLike(mobile)) return '手机号码不正确'
      const registered = students.byMobile(mobile) !== undefined
      // Signing up wants a number that nobody has, every other type one that is registered.
      if (type === SmsType.signUp && registered) return '该手机号已经注册'
      if (type !== SmsType.signUp && !registered) return '该手机号还没有注册'
      // Ending without a text means that the code was sent; callers turn any text into a refusal.
      codes.send(mobile, type)
    }

    app.post<Form>('/scratch-server/student/login', async ({ body }) => {
      const { mobile, password, verify_code } = texts(body, 'mobile', 'password', 'verify_code')
      // A form with a password is decided by it alone, even if it brings a code as well.
      if (password) {
        // Two results are enough to tell whether the match is unique. With two siblings of one
        // nickname and password, `other` is set and nobody is signed in by guesswork.
        const [owner, other] = students.byPassword(mobile, password)
        if (!owner) throw new ServiceError(400, '账号或密码错误')
        if (other) throw new ServiceError(400, '有几位同学用这个昵称，请用手机号登录')
        return { token: sessions.start(owner.id) }
      }
      if (!codes.use(mobile, verify_code, SmsType.login)) throw new ServiceError(400, '验证码错误')
      const owner = students.byMobile(mobile)
      // Codes for login go to registered numbers, but the student may have moved to another number
      // since.
      if (!owner) throw new ServiceError(400, '该手机号还没有注册')
      return { token: sessions.start(owner.id) }
    })
    app.post<Form>('/scratch-server/student/logout', ({ body }) => {
      sessions.endOne(texts(body, 'login').login)
      return {}
    })

    app.post<Form>('/student/student/v2/verify_codes', async ({ body }) => {
      const { mobile, ticket, rand_str } = texts(body, 'mobile', 'ticket', 'rand_str')
      if (!ticket || !rand_str) throw refusal(1, '请先完成安全验证')
      const reason = sendCode(mobile, Number(body?.sms_type))
      if (reason) throw refusal(1, reason)
      return ok({})
    })

    app.post<{ Body: { sms?: { mobile?: string; type?: string } } }>(
      '/scratch-server/student/verify_codes',
      async ({ body }) => {
        // An unknown name gives undefined and is refused before any code is sent.
        const type = smsTypeNames[body.sms?.type ?? '']
        if (!type) throw new ServiceError(400, '不支持的验证码类型')
        const reason = sendCode(String(body.sms?.mobile ?? ''), type)
        if (reason) throw new ServiceError(400, reason)
        return {}
      },
    )

    app.post<{ Body: Partial<LaunchRecord> & { sign?: string } }>(
      '/scratch-server/student/exchange_token',
      async ({ body }) => {
        // The defaults fill up the record, so that the signature is compared over all four fields
        // even when some are missing.
        const { userid = '', object_id = '', timestamp = 0, object_type = 0, sign = '' } = body
        // Comes before the lookup, so that a request with a wrong signature is not told whether
        // the student exists.
        if (!isSigned({ userid, object_id, timestamp, object_type }, sign, launch))
          throw refusal(1, '启动链接不正确，请从原来的网站重新打开')
        const owner = students.get(Number(userid))
        if (!owner) throw refusal(1, '没有找到这个学生')
        return ok({ token: sessions.start(owner.id) })
      },
    )

    // The router reads a doubled colon as a plain one, where a single colon would begin a
    // parameter: the address is `verify_codes:check`.
    app.post<Form>('/scratch-server/student/verify_codes::check', async ({ body }) => {
      const { mobile, verify_code } = texts(body, 'mobile', 'verify_code')
      // `matches` leaves the code usable, unlike `use`, so that the form that follows can still
      // spend it.
      if (!codes.matches(mobile, verify_code)) throw new ServiceError(400, '验证码错误')
      return {}
    })

    app.post<Form>('/scratch-server/student/reset_password', async ({ body }) => {
      const { mobile, password1, password2, verify_code } = texts(
        body,
        'mobile',
        'password1',
        'password2',
        'verify_code',
      )
      // Before the code is used: a mistyped repetition must not cost the student the code.
      checkNewPassword(password1, password2)
      const owner = students.byMobile(mobile)
      // An unknown number gets the same answer as a wrong code, and `||` then leaves the codes
      // untouched.
      if (!owner || !codes.use(mobile, verify_code, SmsType.resetPassword))
        throw new ServiceError(400, '验证码错误')
      students.setPassword(owner.id, password1)
      // Whoever was signed in with the old password has to sign in again.
      sessions.end(owner.id)
      return {}
    })

    app.post<Form>('/scratch-server/student/sign_up', async ({ body }) => {
      const { mobile, nickname, password1, password2, verify_code } = texts(
        body,
        'mobile',
        'nickname',
        'password1',
        'password2',
        'verify_code',
      )
      if (!inputPatterns.nickname.test(nickname)) throw new ServiceError(400, '昵称的长度需在2到10个字符')
      checkNewPassword(password1, password2)
      if (students.byMobile(mobile)) throw new ServiceError(400, '该手机号已经注册')
      // The last check, because it uses the code up; a refusal further up leaves it valid for
      // another try.
      if (!codes.use(mobile, verify_code, SmsType.signUp)) throw new ServiceError(400, '验证码错误')
      students.add({ mobile, nickname, password: password1 })
      return {}
    })

    app.patch<Form>('/scratch-server/student/users::password', async request => {
      const id = student(request)
      const { old_password, new_password } = texts(request.body, 'old_password', 'new_password')
      const { mobile } = students.get(id)!
      // Compared by id, as `byPassword` can answer with several students.
      const isOwn = students.byPassword(mobile, old_password).some(owner => owner.id === id)
      if (!isOwn) throw new ServiceError(400, '原密码错误')
      // This form has no repetition, so the password is given twice and only its form is checked.
      checkNewPassword(new_password, new_password)
      students.setPassword(id, new_password)
      // This includes the session that sent the request.
      sessions.end(id)
      return {}
    })

    app.post<Form>('/scratch-server/student/users::set_mobile', async request => {
      const id = student(request)
      const { mobile } = texts(request.body, 'mobile')
      if (!isPhoneLike(mobile)) throw new ServiceError(400, '手机号码不正确')
      // A free number falls back to the student's own id and passes, as does the number already
      // held. For student 3, a number of student 5 gives 5 and is refused.
      if ((students.byMobile(mobile)?.id ?? id) !== id) throw new ServiceError(400, '该手机号已经注册')
      students.setMobile(id, mobile)
      return {}
    })

    registerAvatars(context)

    // The block IDE asks without the family's name.
    for (const path of ['/scratch-server/student/users::profile', '/student/users::profile'])
      app.get(path, async request => ({
        user: { ...students.get(student(request)), ...fields.of('profile', { id: student(request) }) },
        tl_info: { qr_code_url: '', nick_name: '小米老师' },
      }))

    app.patch<{ Body: { user?: Record<string, unknown> } }>(
      '/scratch-server/student/users',
      async request => {
        const id = student(request)
        const user = request.body.user ?? {}
        // Dropping the field keeps the present picture and lets the other changes through, where
        // an error would refuse them all.
        if (!isAvatar(String(user.avatar_url), request.headers.host)) delete user.avatar_url
        const name = String(user.name ?? '')
        // An absent or empty name passes; a given one must fit the pattern for nicknames.
        if (name && !inputPatterns.nickname.test(name))
          throw new ServiceError(400, '真实姓名的长度需在2到10个字符')
        // Which fields are open is decided in `edit`: an id or mobile sent along changes nothing.
        return { user: students.edit(id, user) }
      },
    )

    app.post('/inclass/api/data_statistics/statistics_data', async request => {
      // Nothing of the body is kept; the request merely has to come from a student.
      student(request)
      return ok({})
    })
  },
}

/** A new student must get somewhere: an empty service makes one. */
function firstAccount(students: Students): AccountControl['first'] {
  const known = students.first
  // No password here: it is handed out by the start that makes the account, and the store does not
  // hold it in plain text.
  if (known) return { id: known.id, mobile: known.mobile }
  const mobile = '13800138000'
  const password = randomDigits(8)
  const { id } = students.add({ mobile, password, name: '王小米', nickname: '小米', bio: '我爱编程' })
  return { id, mobile, password }
}
