import type { bridgeCodec } from './bridge-codec'
import type { bridgeLine } from './bridge-line'
import type { PageBridge, PageStore } from './page-bridge'

/** What a page sends over the socket. */
export type PageMessage =
  | ['send', channel: string, args: unknown[]]
  | ['global', name: string, value: unknown]
  /** Without a value the key goes, without a key all of them do. */
  | ['store', store: string, key?: string, value?: unknown]
  | ['call', id: number, capability: string, method: string, args: unknown[]]
  | ['callback', id: number, args: unknown[]]
  | ['close']
  /** The page is about to go: because it moves to another document, or because its window is being closed. */
  | ['leaving', reason: 'navigation' | 'close']
  | ['visible', visible: boolean]
  | ['focused']
  | ['resized']
  /** The page would have gone to an outside page. */
  | ['outside', address: string]

/** What a page hears. */
export type ShellMessage =
  | ['send', channel: string, args: unknown[]]
  | ['global', name: string, value: unknown]
  | ['store', store: string, key: string, value?: unknown]
  | ['answer', id: number, value: unknown]
  | ['failure', id: number, failure: { message: string; code?: string }]
  | ['callback', id: number, args: unknown[]]

/** What the page reads at once, as it stands when the page starts. */
export interface PageSnapshot {
  /** Number of the page among those of its window. */
  page: number
  globals: Record<string, unknown>
  stores: Record<string, { path: string; values: Record<string, unknown> }>
  /** Names of the functions of each capability. */
  capabilities: Record<string, string[]>
}

export interface StartUpOptions {
  /** Origin of the page server. */
  origin: string
  /** Where the page server takes the sockets of pages. */
  sockets: string
  /** Origins whose top pages get the bridge. */
  trusted: string[]
  /** Stands for this window towards the page server, together with the page's origin. */
  secret: string
  /** Name of the global that holds the bridge. */
  bridgeName: string
  facts: Record<string, unknown> & { windowName: string }
  /** Globals for every page of ours, also in frames. */
  everywhere: Record<string, unknown>
  /** Globals for pages from the page server only, also in frames. */
  ownPages: Record<string, unknown>
}

/** Runs in the page, as text, before the page's own first line: nothing from outside may be used in it. */
export function startUpScript(
  options: StartUpOptions,
  codec: ReturnType<typeof bridgeCodec>,
  makeLine: typeof bridgeLine,
): void {
  // On a busy computer it is in place before a window's blank page has come, which would hold back the way to the page.
  const isBlank = location.origin === options.origin && location.pathname.startsWith('/shell/')
  if (isBlank || !options.trusted.includes(location.origin)) return
  Object.assign(globalThis, options.everywhere)
  if (location.origin === options.origin) Object.assign(globalThis, options.ownPages)
  // The browser's own menu offers what has no place in a window of ours; texts can still be copied and pasted.
  window.addEventListener('contextmenu', event => {
    const target = event.target as Element | null
    const onText = target?.closest?.('input, textarea, [contenteditable]') || getSelection()?.toString()
    if (!onText) event.preventDefault()
  })
  // Nor have its keys for new windows, printing, files, lists of its own, its search, its task manager, a cursor in
  // every text and developer tools. Pages still hear them.
  const browserKeys =
    /^((Shift\+)?F(3|7|12)|Shift\+ESCAPE|Ctrl\+[NTPOSUHJDFG]|Ctrl\+Shift\+([NTPOIJCMG]|DELETE))$/
  const isMac = navigator.userAgent.includes('Macintosh')
  const holdBack = (event: KeyboardEvent) => {
    const command = (isMac ? event.metaKey : event.ctrlKey) ? 'Ctrl+' : ''
    const key = `${command}${event.shiftKey ? 'Shift+' : ''}${event.key?.toUpperCase()}`
    // Beside a text field it would mark every word of the page.
    const isText = (event.target as Element | null)?.closest?.('input, textarea, [contenteditable]')
    if (browserKeys.test(key) || (key === 'Ctrl+A' && !isText)) event.preventDefault()
  }
  window.addEventListener('keydown', holdBack, true)
  // The browser would enlarge all windows, for good. Scripts and drawings still hear it, and zoom.
  const holdZoom = (event: WheelEvent) => event.ctrlKey && event.preventDefault()
  window.addEventListener('wheel', holdZoom, { capture: true, passive: false })
  if (window.top !== window) return

  const snapshot = ask()
  /** An answer that is cut off is asked for again: without it the page would take itself for one in a browser. */
  function ask(tries = 20): PageSnapshot {
    const request = new XMLHttpRequest()
    request.open('POST', `${options.origin}/bridge`, false)
    try {
      request.send(options.secret)
    } catch (error) {
      if (tries === 1) throw error
      return ask(tries - 1)
    }
    return JSON.parse(request.responseText)
  }

  const listeners = new Map<string, Set<(...args: unknown[]) => void>>()
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  let lastCall = 0

  function tell(...message: PageMessage): void {
    line.send(codec.encode(message))
  }
  function listen(name: string, listener: (...args: never[]) => void): () => void {
    const found = listeners.get(name) ?? new Set()
    listeners.set(name, found.add(listener as (...args: unknown[]) => void))
    return () => found.delete(listener as (...args: unknown[]) => void)
  }
  function hear(name: string, args: unknown[]): void {
    for (const listener of [...(listeners.get(name) ?? [])]) listener(...args)
  }

  const line = makeLine(text => {
    const message = codec.decode(text, (id, args) => tell('callback', id, args)) as ShellMessage
    if (message[0] === 'send') hear(`channel ${message[1]}`, message[2])
    else if (message[0] === 'global') snapshot.globals[message[1]] = message[2]
    else if (message[0] === 'callback') codec.call(message[1], message[2])
    else if (message[0] === 'store') {
      const [, name, key, value] = message
      keep(name, key, value)
    } else {
      const call = calls.get(message[1])
      calls.delete(message[1])
      if (message[0] === 'answer') call?.resolve(message[2])
      else call?.reject(Object.assign(new Error(message[2].message), message[2]))
    }
  })
  // What a page puts in its place later would get the secret.
  const Socket = WebSocket
  // The browser cuts all connections when the computer goes to sleep, and refuses new ones until it is awake.
  function connect(): void {
    const socket = new Socket(`${options.sockets}/bridge/${options.secret}/${snapshot.page}`)
    let pause = 200
    socket.onopen = () => {
      pause = 0
      const hearText = line.connect(socket)
      socket.onmessage = event => hearText(event.data)
    }
    socket.onclose = () => setTimeout(connect, pause)
  }
  connect()

  function keep(name: string, key: string, value: unknown): void {
    const values = (snapshot.stores[name] ??= { path: '', values: {} }).values
    if (value === undefined) delete values[key]
    else values[key] = value
    hear(`store ${name} ${key}`, [value])
  }
  // Pages get copies: what they change in place is not stored behind their back.
  function copy<Value>(value: Value): Value {
    return value === undefined ? value : JSON.parse(JSON.stringify(value))
  }
  function store(name: string): PageStore {
    const record = (snapshot.stores[name] ??= { path: '', values: {} })
    return {
      path: record.path,
      get size() {
        return Object.keys(record.values).length
      },
      get store() {
        return copy(record.values)
      },
      get: key => copy(record.values[key]),
      has: key => Object.hasOwn(record.values, key),
      set(key, value) {
        if (value === undefined) tell('store', name, key)
        else tell('store', name, key, value)
        keep(name, key, copy(value))
      },
      delete(key) {
        tell('store', name, key)
        keep(name, key, undefined)
      },
      clear() {
        tell('store', name)
        for (const key of Object.keys(record.values)) keep(name, key, undefined)
      },
      onDidChange: (key, listener) => listen(`store ${name} ${key}`, listener),
    }
  }

  const capabilities = Object.fromEntries(
    Object.entries(snapshot.capabilities).map(([capability, methods]) => [
      capability,
      Object.fromEntries(
        methods.map(method => [
          method,
          (...args: unknown[]) =>
            new Promise((resolve, reject) => {
              calls.set(++lastCall, { resolve, reject })
              tell('call', lastCall, capability, method, args)
            }),
        ]),
      ),
    ]),
  )

  type AnyBridge = PageBridge<
    Record<string, unknown[]>,
    Record<string, unknown[]>,
    Record<string, unknown>,
    object,
    unknown
  >
  const bridge: AnyBridge = {
    facts: options.facts,
    capabilities,
    send: (channel, ...args) => tell('send', channel, args),
    on: (channel, listener) => listen(`channel ${channel}`, listener),
    getGlobal: name => copy(snapshot.globals[name]),
    setGlobal(name, value) {
      snapshot.globals[name] = copy(value)
      tell('global', name, value)
    },
    store,
    closeWindow: () => tell('close'),
  }
  Object.defineProperty(globalThis, options.bridgeName, { value: bridge })

  // The browser asks before it closes a window only when the page wants it to. The shell answers that question,
  // so it has to know what is behind it.
  let moving = false
  const isOurs = (address: string) => {
    const { origin, protocol } = new URL(address)
    return options.trusted.includes(origin) && protocol !== 'blob:'
  }
  const navigation = (window as { navigation?: EventTarget }).navigation
  navigation?.addEventListener('navigate', event => {
    const { destination, downloadRequest } = event as Event & {
      destination: { sameDocument: boolean; url: string }
      downloadRequest: string | null
    }
    moving = !destination.sameDocument && downloadRequest === null
    // Only the application itself sends a window elsewhere: there would be no way back.
    if (!moving || isOurs(destination.url)) return
    moving = false
    event.preventDefault()
    tell('outside', destination.url)
  })
  // Behind the page's own listeners. The new window would lie in the browser that holds the student's login.
  const holdLink = (event: MouseEvent) => {
    const link = event.target instanceof Element ? event.target.closest('a') : null
    if (event.defaultPrevented || event.button === 2 || !link?.href) return
    const isOwn = link.href.startsWith(`${options.origin}/`) && !link.pathname.startsWith('/relay/')
    // By the wheel or with a key, a page of ours would come in a whole browser, too.
    if (isOwn && (event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey))
      event.preventDefault()
    if (isOwn || link.target !== '_blank') return
    event.preventDefault()
    tell('outside', link.href)
  }
  window.addEventListener('click', holdLink)
  // A press of the wheel, and of the right button.
  window.addEventListener('auxclick', holdLink)
  window.addEventListener('beforeunload', event => {
    tell('leaving', moving ? 'navigation' : 'close')
    if (!moving) event.preventDefault()
    moving = false
  })
  document.addEventListener('visibilitychange', () => tell('visible', !document.hidden))
  window.addEventListener('focus', () => tell('focused'))
  window.addEventListener('resize', () => tell('resized'))
}
