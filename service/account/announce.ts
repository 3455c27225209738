import type { ServiceControl } from '../core/control'

/** Tells the person who runs the service how to sign in, and shows every SMS code that a client asks for. */
export function announceAccounts(
  service: { control: ServiceControl },
  print: (line: string) => void = console.log,
): void {
  const { first, codes } = service.control.areas.account
  print(
    first.password
      ? `学生账号：${first.mobile}，密码：${first.password}`
      : `学生账号：${first.mobile}（忘记密码时，可以用短信验证码登录，验证码会显示在这里）`,
  )
  codes.onSent(({ mobile, code }) => print(`短信验证码（${mobile}）：${code}`))
}
