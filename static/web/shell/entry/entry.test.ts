// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'
import { checkInput, type InputRule } from '#common/input-rules'
import { replaceLaunchToken } from '../launch-params'
import { useRootStore } from '../stores/root'
import { compatibleView } from './compatible-view'
import { loginRules, nicknameRule, passwordRules } from './entry-rules'
import LoginPage from './LoginPage.vue'

/** Signs in at once. */
vi.mock('./LoginForm.vue', () => ({
  default: {
    props: ['signedIn'],
    // Stands in for a filled-in form: the page gets its token as soon as the form is mounted.
    mounted(this: { signedIn(token: string): void }) {
      this.signedIn('new')
    },
    render: () => null,
  },
}))

/**
 * The first password is handed over as a function, so the rule compares with what it answers at
 * the moment of the check.
 */
const chosen = passwordRules(() => 'abc_12345')

// An empty message means that the input passes. The pairs sit on either side of a limit: seven
// characters fail as a password and eight pass, five digits fail as a code and six pass.
test.each<[string, InputRule, string, string]>([
  ['account', loginRules.mobile, '', '请输入账号'],
  ['account', loginRules.mobile, '米', ''],
  ['password', loginRules.password, '', '请输入密码'],
  ['password', loginRules.password, 'abc_123', '请输入正确的密码格式'],
  ['password', loginRules.password, 'abc_1234', ''],
  ['code', loginRules.verify_code, '', '请输入验证码'],
  ['code', loginRules.verify_code, '12345', '请输入正确的验证码格式'],
  ['code', loginRules.verify_code, '123456', ''],
  ['nickname', nicknameRule, '', '请输入昵称'],
  ['nickname', nicknameRule, '米', '请输入正确的昵称格式'],
  ['mobile', chosen.mobile, '', '请输入手机号码'],
  ['mobile', chosen.mobile, '12800138000', '请输入正确的手机号码'],
  ['second password', chosen.password2, '', '请再次输入密码'],
  ['second password', chosen.password2, 'abc_12346', '两次密码不一致'],
  ['second password', chosen.password2, 'abc_12345', ''],
])('%s box: %#', (_box, rule, value, errorMsg) => {
  expect(checkInput(value, rule)).toEqual({ passed: !errorMsg, errorMsg })
})

test('the compatibility page names what stands in the way', () => {
  const view = (isIpad: boolean, system: boolean, browser: boolean) =>
    compatibleView({ isIpad, system, browser })
  // The tablet is named first, even when system and browser fail as well; with nothing in the way
  // the answer is "mistake".
  expect([
    view(true, false, false),
    view(false, false, true),
    view(false, true, false),
    view(false, true, true),
  ]).toEqual(['tablet', 'system', 'browser', 'mistake'])
})

// The token stands both in the query and behind "#". Each place gets the encoded value, "n&w" as
// "n%26w", while a=1 and b=2 keep their values and places.
test('a new token takes the place of the old one wherever the address has it', () => {
  history.replaceState(null, '', '/web?token=old&a=1#/?b=2&token=old')
  replaceLaunchToken('n&w')
  expect(location.href.split('/web')[1]).toBe('?token=n%26w&a=1#/?b=2&token=n%26w')
})

// The profile request never settles, so the move to the class can't depend on it. The address is
// set before the router is created, because the history reads its starting place then. An entry
// that was pushed rather than replaced would leave "/login" in history.state.back.
test('the way back from the class does not lead to the login page', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  vi.spyOn(useRootStore(), 'loadProfile').mockReturnValue(new Promise(() => {}))
  history.replaceState(null, '', '/web#/login')
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      { path: '/', name: 'scratch', component: { render: () => null } },
      { path: '/login', component: LoginPage },
    ],
  })
  // Installing the router starts the first navigation; waiting for it before mounting makes the
  // login page the first one shown.
  const app = createApp(RouterView).use(pinia).use(router)
  await router.isReady()
  app.mount(document.body)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('scratch'))
  expect(history.state.back).toBeNull()
  app.unmount()
})
