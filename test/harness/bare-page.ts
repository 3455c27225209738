import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { type TestApp, waitFor } from './app'

const pressable = 'button, a, li, [role], [title]'

/**
 * A page of the running application, as it is when nobody looks. The debugger of the other tests attaches itself to
 * workers and frames, and so wakes what would sleep in a child's application; here the page only answers expressions.
 */
export class BarePage {
  #socket: WebSocket | undefined
  readonly #answers = new Map<number, (answer: Answer) => void>()
  #last = 0

  private constructor(
    readonly app: TestApp,
    readonly address: string,
  ) {}

  /** The newest page whose address contains this, and the next one when it has gone. */
  static async of(app: TestApp, address: string): Promise<BarePage> {
    const page = new BarePage(app, address)
    await page.#connect()
    return page
  }

  get gone(): boolean {
    return !this.#socket
  }

  #connect(): Promise<WebSocket> {
    return waitFor(`a page at ${this.address}`, async () => {
      try {
        const file = join(this.app.folder, 'browser/DevToolsActivePort')
        const [port] = readFileSync(file, 'utf8').split('\n')
        const pages = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as Listed[]
        const found = pages.find(({ type, url }) => type === 'page' && url.includes(this.address))
        return found && (await this.#open(found.webSocketDebuggerUrl))
      } catch {
        // The browser has yet to start, or the page has just gone.
        return undefined
      }
    })
  }

  async #open(address: string): Promise<WebSocket> {
    const socket = new WebSocket(address)
    await new Promise((done, fail) => socket.once('open', done).once('error', fail))
    socket.on('message', data => {
      const answer = JSON.parse(String(data)) as Answer
      this.#answers.get(answer.id)?.(answer)
      this.#answers.delete(answer.id)
    })
    socket.on('close', () => {
      this.#socket = undefined
      for (const settle of this.#answers.values()) settle({ id: 0 })
    })
    this.#socket = socket
    return socket
  }

  /** What the function answers in the page; nothing while the page changes its document. */
  async run<Value, Args extends unknown[]>(
    work: (...args: Args) => Value,
    ...args: Args
  ): Promise<Awaited<Value> | undefined> {
    const socket = this.#socket ?? (await this.#connect())
    const id = ++this.#last
    const answered = new Promise<Answer>(done => this.#answers.set(id, done))
    const expression = `(${work})(...${JSON.stringify(args)})`
    const params = { expression, returnByValue: true, awaitPromise: true, userGesture: true }
    socket.send(JSON.stringify({ id, method: 'Runtime.evaluate', params }))
    const { result } = await answered
    return result?.result.value as Awaited<Value>
  }

  /** Presses what carries this text or title, in the page or its IDE, once it can be pressed. */
  async press(text: string, kind = pressable): Promise<void> {
    await waitFor(`"${text}" to press`, () => this.run(useIn, text, kind, 'presses'))
  }

  /** Lets the pointer rest there. */
  async point(text: string): Promise<void> {
    await waitFor(`"${text}" to point at`, () => this.run(useIn, text, pressable, 'points'))
  }

  async sees(text: string): Promise<void> {
    await waitFor(`"${text}" to see`, () => this.run(showsIn, text))
  }

  async type(placeholder: string, text: string): Promise<void> {
    await waitFor(`the field "${placeholder}"`, () => this.run(typeIn, placeholder, text))
  }
}

interface Listed {
  type: string
  url: string
  webSocketDebuggerUrl: string
}

interface Answer {
  id: number
  result?: { result: { value?: unknown } }
}

/** Runs in the page. */
function useIn(text: string, kind: string, hand: 'presses' | 'points'): boolean {
  const frames = [...document.querySelectorAll('iframe')].map(frame => frame.contentDocument)
  for (const page of [document, ...frames]) {
    const all = [...(page?.querySelectorAll<HTMLElement>(kind) ?? [])].reverse()
    const found = all.find(element => {
      const names = [element.innerText?.trim(), element.title, element.getAttribute('aria-label')]
      if (!names.includes(text) || element.matches(':disabled, [aria-disabled=true], [inert] *')) return false
      const { x, y, width, height } = element.getBoundingClientRect()
      return width > 0 && element.contains(page!.elementFromPoint(x + width / 2, y + height / 2))
    })
    if (!found) continue
    // The answer first: the press may close the page.
    if (hand === 'presses') setTimeout(() => found.click())
    else
      for (let at: Element | null = found; at; at = at.parentElement)
        at.dispatchEvent(new MouseEvent('mouseenter'))
    return true
  }
  return false
}

/** Runs in the page. */
function showsIn(text: string): boolean {
  const frames = [...document.querySelectorAll('iframe')].map(frame => frame.contentDocument)
  return [document, ...frames].some(page => page?.body?.innerText.includes(text))
}

/** Runs in the page. */
function typeIn(placeholder: string, text: string): boolean {
  const field = document.querySelector<HTMLInputElement>(`input[placeholder="${placeholder}"]`)
  if (!field) return false
  field.focus()
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text)
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.blur()
  return true
}
