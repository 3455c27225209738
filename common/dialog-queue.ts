/** What every message box may ask for; clients add texts and looks. */
export interface DialogRequest {
  /** An alert has one button and its promise never fails. */
  type?: string
  /** Seconds after which the box confirms itself; below 1: never. */
  autoClose?: number
  /** Goes before the box on display, which comes back afterwards. */
  isUnshift?: boolean
  /** Takes the request back, also the box on display: nobody needs the answer any more. It counts as closed. */
  signal?: AbortSignal
}

export interface DialogView<Request> {
  visible: boolean
  /** The request on display; a box that is just closing keeps its texts. */
  request: Request | undefined
  /** Seconds left until the box confirms itself, 0 when it does not. */
  countdown: number
}

export interface DialogQueueOptions<Request> {
  /** Milliseconds between an answer and the next box. */
  pause: number
  /** Draws the box; called at every change. */
  draw(view: DialogView<Request>): void
  /** What the promise of a refused request fails with. */
  refusal?(how: 'cancel' | 'close'): unknown
}

interface Entry<Request> {
  request: Request
  resolve(): void
  reject(reason: unknown): void
}

/** Message boxes of one page, one after the other. The front entry is the one on display. */
export class DialogQueue<Request extends DialogRequest> {
  readonly #entries: Entry<Request>[] = []
  #view: DialogView<Request> = { visible: false, request: undefined, countdown: 0 }
  #pause: ReturnType<typeof setTimeout> | undefined
  #countdown: ReturnType<typeof setInterval> | undefined

  constructor(readonly options: DialogQueueOptions<Request>) {}

  /** Settles with the student's answer: confirmed, or refused (never for an alert). */
  ask(request: Request): Promise<void> {
    return new Promise((resolve, reject) => {
      const entry = { request, resolve, reject }
      if (request.signal?.aborted) return this.#settleRefused(entry, 'close')
      if (request.isUnshift) this.#entries.unshift(entry)
      else this.#entries.push(entry)
      request.signal?.addEventListener('abort', () => this.#withdraw(entry))
      if (!this.#pause || request.isUnshift) this.#display()
    })
  }

  confirm(): void {
    this.#answer(entry => entry.resolve())
  }

  cancel(): void {
    this.#refuse('cancel')
  }

  close(): void {
    this.#refuse('close')
  }

  /** Takes the box away without an answer; the next request brings it back. */
  hide(): void {
    clearInterval(this.#countdown)
    this.#draw({ visible: false, countdown: 0 })
  }

  #withdraw(entry: Entry<Request>): void {
    const place = this.#entries.indexOf(entry)
    if (!place && this.#view.visible) this.close()
    else if (place >= 0) {
      this.#entries.splice(place, 1)
      this.#settleRefused(entry, 'close')
    }
  }

  #refuse(how: 'cancel' | 'close'): void {
    this.#answer(entry => this.#settleRefused(entry, how))
  }

  #settleRefused({ request, reject }: Entry<Request>, how: 'cancel' | 'close'): void {
    if (request.type !== 'alert') reject(this.options.refusal?.(how))
  }

  #answer(settle: (entry: Entry<Request>) => void): void {
    // A second press while the box is leaving must not answer the next one.
    if (!this.#view.visible) return
    const entry = this.#entries.shift()
    if (!entry) return
    this.hide()
    if (this.#entries.length) this.#pause = setTimeout(() => this.#display(), this.options.pause)
    settle(entry)
  }

  #display(): void {
    clearTimeout(this.#pause)
    this.#pause = undefined
    clearInterval(this.#countdown)
    const [front] = this.#entries
    if (!front) return
    const { request } = front
    const seconds = request.autoClose ?? 0
    const countdown = seconds >= 1 ? seconds : 0
    this.#draw({ visible: true, request, countdown })
    if (countdown) this.#countdown = setInterval(() => this.#tick(), 1000)
  }

  #tick(): void {
    const countdown = this.#view.countdown - 1
    if (countdown > 0) this.#draw({ countdown })
    else this.confirm()
  }

  #draw(change: Partial<DialogView<Request>>): void {
    this.#view = { ...this.#view, ...change }
    this.options.draw(this.#view)
  }
}
