/*
 * Tests the account area over HTTP, against a running service that holds this area alone and a
 * temporary folder. `started` returns `send` for requests together with the area's control, from
 * which the tests take SMS codes and student records that the replies do not show.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startService } from '../core/service'
import { account } from './area'

async function started(folder = mkdtempSync(join(tmpdir(), 'tavomi-account-'))) {
  const service = await startService({ folder, areas: [account] })
  // Runs after a failed test as well. One test closes the service itself, so closing it twice has
  // to work.
  onTestFinished(async () => {
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  })
  const send = async (path: string, body: object, method = 'POST') => {
    const reply = await fetch(`${service.origin}/v1${path}`, {
      method,
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    })
    // `never` fits wherever a value is expected, so the tests can pass on fields of a reply
    // without casts.
    return { status: reply.status, body: (await reply.json()) as Record<string, never> }
  }
  return { service, folder, send, ...service.control.areas.account }
}

const login = '/scratch-server/student/login'
/**
 * The route refuses to send a code when either of these is missing.
 */
const passed = { ticket: 't', rand_str: 'r' }

test('an SMS code signs in once, for its own purpose and within ten minutes', async () => {
  const { service, send, first, codes } = await started()
  const { mobile } = first
  const ask = async (sms_type: number) => {
    await send('/student/student/v2/verify_codes', { mobile, sms_type, ...passed })
    return codes.sent.at(-1)!.code
  }
  expect((await send('/student/student/v2/verify_codes', { mobile, sms_type: 3 })).body.code).toBe(1)
  expect(codes.sent).toEqual([])

  // A code sent for type 2 does not sign in, though number and code are right: login asks for type
  // 3.
  expect((await send(login, { mobile, verify_code: await ask(2) })).status).toBe(400)
  const verify_code = await ask(3)
  expect((await send(login, { mobile, verify_code })).body.token).toBeTruthy()
  expect((await send(login, { mobile, verify_code })).status).toBe(400)
  const late = await ask(3)
  // Moves the service's clock instead of waiting; eleven minutes is one more than a code lasts.
  service.control.setClockOffset(11 * 60_000)
  expect((await send(login, { mobile, verify_code: late })).status).toBe(400)
})

test('each of two students with one nickname signs in with the own password', async () => {
  const { service, send, students } = await started()
  for (const password of ['starry_1', 'moony_12']) {
    const { id } = students.add({ mobile: `1391111222${password.length}`, nickname: '乐乐', password })
    // The nickname travels in the field `mobile`, which login takes for either.
    const { token = '' } = (await send(login, { mobile: '乐乐', password })).body
    expect(service.control.sessions.studentOf(token)).toBe(id)
  }
  expect((await send(login, { mobile: '乐乐', password: 'other_12' })).status).toBe(400)
})

test('siblings with one nickname and one password sign in with their numbers', async () => {
  const { service, send, students } = await started()
  const password = 'starry_1'
  const [, second] = ['13911112222', '13911113333'].map(mobile =>
    students.add({ mobile, nickname: '乐乐', password }),
  )
  const { status, body } = await send(login, { mobile: '乐乐', password })
  // The text matters as much as the status: a wrong password gives 400, too.
  expect([status, body.error]).toEqual([400, '有几位同学用这个昵称，请用手机号登录'])
  const { token = '' } = (await send(login, { mobile: second!.mobile, password })).body
  expect(service.control.sessions.studentOf(token)).toBe(second!.id)
})

test('a student edits the open fields only, and no password lies in the folder', async () => {
  const { service, folder, send, first, students } = await started()
  // `first` can serve as the login form because a new folder makes a new account, whose password
  // is still known.
  const { token } = (await send(login, first)).body
  // Of these fields the nickname alone may take effect; the others try to change what a student
  // must not set.
  const user = {
    ...{ id: 7, mobile: '1', nickname: '新名字', passwordHash: 'x', update_default_passwd: 9 },
    // Only an upload makes a picture that classmates see.
    avatar_url: 'https://elsewhere.example/drawing.svg',
  }
  await send('/scratch-server/student/users', { user, token }, 'PATCH')
  expect(students.get(first.id)).toMatchObject({
    id: first.id,
    mobile: first.mobile,
    nickname: '新名字',
    avatar_url: '',
    update_default_passwd: 0,
  })
  await service.close()
  // Reads plain files only: a subfolder would make this throw.
  const stored = readdirSync(folder).map(name => readFileSync(join(folder, name), 'utf8'))
  // Finding the new nickname shows that the student's record is among the texts searched; without
  // that, the missing password would prove nothing.
  expect(stored.join()).toContain('新名字')
  expect(stored.join()).not.toContain(first.password)
})

test('a new account needs its code and the same password twice; a new password needs the old one', async () => {
  const { send, codes } = await started()
  const mobile = '13911112222'
  await send('/student/student/v2/verify_codes', { mobile, sms_type: 1, ...passed })
  const form = { mobile, nickname: '小星星', password1: 'starry_1', password2: 'starry_1' }
  const verify_code = codes.sent.at(-1)!.code
  const signUp = (fields: object) => send('/scratch-server/student/sign_up', { ...form, ...fields })
  expect((await signUp({ verify_code: 'x' })).body.error).toBe('验证码错误')
  // The refused tries leave the code usable, since the passwords are compared before it is used
  // up. The next line signs up with the same code.
  expect((await signUp({ verify_code, password2: 'other_12' })).body.error).toBe('两次输入的密码不一致')
  expect((await signUp({ verify_code })).status).toBe(200)
  // The code is spent by now, but the number is checked before it, so the answer speaks of the
  // number.
  expect((await signUp({ verify_code })).body.error).toBe('该手机号已经注册')

  const { token } = (await send(login, { mobile, password: 'starry_1' })).body
  const change = (old_password: string) =>
    send('/scratch-server/student/users:password', { old_password, new_password: 'moony_12', token }, 'PATCH')
  // The wrong try comes first: a change that succeeds ends the student's sessions, and this token
  // with them.
  expect((await change('wrong_12')).body.message).toBe('原密码错误')
  expect((await change('starry_1')).status).toBe(200)
  expect((await send(login, { mobile, password: 'starry_1' })).status).toBe(400)
  expect((await send(login, { mobile, password: 'moony_12' })).status).toBe(200)
})
