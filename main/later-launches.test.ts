/*
 * Checks which windows open, and in which order, for a first start, a second start and an address
 * of the scheme. The real window functions run against a shell that only notes each opening as the
 * window's name and address, so the tests compare lists of texts. No page loads by itself: a test
 * that needs the `loaded` event emits it. The login tests follow a token from the link through the
 * school's answer to the address of the new portal page.
 */
import { expect, test } from 'vitest'
import { Emitter } from '#common/emitter'
import type { Shell } from '#platform/shell/shell'
import type { ShellWindow, WindowOptions } from '#platform/shell/shell-window'
import { type Application, newLaunchState } from './application'
import { handleSchemeAddress, handleSecondInstance } from './later-launches'
import { readLaunch } from './launch-values'
import { needsMaximising, openFirstWindow, openMainWindow } from './windows'

/** An application whose windows are only noted down. */
function application(): { app: Application; opened: string[] } {
  const globals = new Map<string, unknown>()
  const windows = new Set<ShellWindow>()
  const opened: string[] = []
  const shell = {
    windows,
    events: new Emitter(),
    bridge: {
      getGlobal: (name: string) => globals.get(name),
      setGlobal: (name: string, value: unknown) => globals.set(name, value),
    },
    openWindow(options: WindowOptions) {
      opened.push(`${options.name} ${options.address.replace(/^http:\/\/127.0.0.1/, '')}`)
      const window = {
        options,
        events: new Emitter(),
        closing: false,
        async show() {},
        async close() {
          // The window leaves the set before `closed` is emitted, so a listener already finds it
          // gone.
          windows.delete(this as unknown as ShellWindow)
          this.events.emit('closed')
        },
      }
      windows.add(window as unknown as ShellWindow)
      return window
    },
  } as unknown as Shell
  return {
    app: {
      shell,
      launch: newLaunchState(readLaunch('')),
      gates: new Map(),
      // Stands for the school: it refuses this one token and takes every other.
      knowsToken: async token => token !== 'made up',
      async relaunch() {},
      async end() {},
    },
    opened,
  }
}

const portal = 'main /renderer/index.html?'

// The expected list holds only what comes after the portal. With a third argument the token is not
// even read, and a refused token leaves the open portal as it is. `a%26b` is decoded to `a&b` and
// has to be encoded again in the new address.
test.for([
  [['program'], []],
  [['program', 'tavomi://open?lookURL='], []],
  [['program', 'tavomi://open?lookURL=file%3A%2F%2F%2Fetc%2Fpasswd'], []],
  [['program', 'tavomi://open?lookURL=https%3A%2F%2Fa.example'], ['lookup https://a.example']],
  [['program', 'tavomi://rovikPreview?title=x&lookRovik='], []],
  [['program', 'tavomi://wisdom?token=a%26b'], [`${portal}token=a%26b&iswisdom=true`]],
  [['program', 'tavomi://wisdom?token=a', 'more'], []],
  [['program', 'tavomi://wisdom?token=made%20up'], []],
] as const)('a second start with %o', async ([args, expected]) => {
  const { app, opened } = application()
  openMainWindow(app)
  await handleSecondInstance(app, [...args])
  expect(opened).toEqual([`${portal}&iswisdom=false`, ...expected])
  // A login closes the portal and opens another, so the reference must not stay empty after the
  // closing.
  expect(app.mainWindow).toBeDefined()
})

test('a link that is pressed again before the school has confirmed its login opens one window', async () => {
  const { app, opened } = application()
  openMainWindow(app)
  let confirm = (_known: boolean) => {}
  // The second answer is ready at once: if the second press asked the school too, it would open a
  // window of its own before the first is confirmed.
  const answers = [new Promise<boolean>(done => (confirm = done)), Promise.resolve(true)]
  app.knowsToken = () => answers.shift()!
  const press = () => handleSecondInstance(app, ['program', 'tavomi://wisdom?token=a'])
  const first = press()
  await press()
  confirm(true)
  // The set of tokens being confirmed belongs to the module. Were this one left waiting, later
  // tests with the token `a` would open nothing.
  await first
  expect(opened.slice(1)).toEqual([`${portal}token=a&iswisdom=true`])
})

test('a login that comes while the first window still loads is not forgotten with it', async () => {
  const { app, opened } = application()
  openMainWindow(app)
  const first = app.mainWindow!
  // `close` works on `this`, so the original is bound before it is replaced.
  const close = first.close.bind(first)
  // The old page reports `loaded` when the new token is already noted but its page is not yet
  // open; the token has to survive that.
  first.close = async () => {
    first.events.emit('loaded')
    await close()
  }
  await handleSecondInstance(app, ['program', 'tavomi://wisdom?token=a'])
  expect(opened.at(-1)).toBe(`${portal}token=a&iswisdom=true`)
  // The one that has it now keeps it to itself.
  app.mainWindow!.events.emit('loaded')
  expect(app.launch.token).toBe('')
})

// Without a scheme, `a.example` is no address to look up, so the portal opens instead. A refused
// token also leads to the portal, without the token.
test.for([
  ['', `${portal}&iswisdom=false`],
  ['tavomi://open?lookURL=https%3A%2F%2Fa.example', 'lookup https://a.example'],
  ['tavomi://open?lookURL=a.example', `${portal}&iswisdom=false`],
  ['tavomi://rovikPreview?lookRovik=a=1', 'preview /static/ide_rovik/index.html?a=1'],
  ['tavomi://wisdom?token=a', `${portal}token=a&iswisdom=true`],
  ['tavomi://wisdom?token=made%20up', `${portal}&iswisdom=false`],
] as const)('a first start with "%s"', async ([address, expected]) => {
  const { app, opened } = application()
  Object.assign(app.launch, newLaunchState(readLaunch(address)))
  await openFirstWindow(app)
  expect(opened).toEqual([expected])
})

test('an address without a token clears the remembered one, but not that there was one', async () => {
  const { app, opened } = application()
  openMainWindow(app)
  await handleSchemeAddress(app, 'tavomi://wisdom?token=a')
  // A preview opens from here only once `openCount` is above zero, and the first address has
  // counted it up.
  await handleSchemeAddress(app, 'tavomi://rovikPreview?lookRovik=a=1@b=2')
  expect(opened.slice(1)).toEqual([
    `${portal}token=a&iswisdom=true`,
    'preview /static/ide_rovik/index.html?a=1&b=2',
  ])
  // No page has emitted `loaded`, so the token was still `a` until the second address cleared it.
  expect([app.launch.token, app.launch.tokenStart]).toEqual(['', true])
})

// The area counts in scaled pixels: 1920 / 1.25 = 1536, so the same screen can fall on either side
// of the limit.
test.for([
  [1366, 728, true],
  [1920, 1040, false],
  // Full HD at 125 %.
  [1536, 824, true],
] as const)('a work area of %i x %i', ([width, height, maximised]) =>
  expect(needsMaximising({ width, height })).toBe(maximised),
)
