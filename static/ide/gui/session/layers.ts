import { Observed } from './observed'

interface Alert {
  message: string
  title: string
  onClick?: () => void
}

interface Confirm {
  message: string
  title: string
  onConfirm?: () => void
  onClose?: () => void
  onCancel?: () => void
}

/** What lies over the page: the loading layer, a message, a question, the bin for dragged blocks. */
export interface LayerState {
  loading: boolean
  loadingMsg: string
  /** Nothing has been opened yet. */
  starting: boolean
  /** So many materials are on their way into the project. */
  adding: number
  alert: Alert | null
  confirm: Confirm | null
  trashShow: boolean
  trashOpen: boolean
}

export class Layers extends Observed<LayerState> {
  #isOpening = false

  constructor() {
    super({
      loading: true,
      loadingMsg: '正在载入作品',
      starting: true,
      adding: 0,
      alert: null,
      confirm: null,
      trashShow: false,
      trashOpen: false,
    })
  }

  readonly handleLoading = (visible: boolean, text?: string): void => {
    // A save may end beside it. What is made in the project that goes away would be lost.
    if (!visible && this.#isOpening) return
    const { loadingMsg, starting } = this.get()
    this.set({ loading: visible, loadingMsg: text ?? loadingMsg, starting: starting && visible })
  }

  /** The same for a project that is being opened, which keeps the layer until it is there. */
  readonly handleOpening = (visible: boolean, text?: string): void => {
    this.#isOpening = visible
    this.handleLoading(visible, text)
  }

  /** Says that something is on its way into the project; the student goes on meanwhile. */
  readonly whileAdding = async (added: Promise<void>): Promise<void> => {
    this.set({ adding: this.get().adding + 1 })
    await added.finally(() => this.set({ adding: this.get().adding - 1 }))
  }

  /** A second message takes the place of the first, whose callback is then never called. */
  readonly customAlert = (message = '', title = '', onClick?: () => void): void => {
    this.set({ alert: { message, title, onClick } })
  }

  readonly hideAlert = (): void => {
    const { alert } = this.get()
    this.set({ alert: null })
    alert?.onClick?.()
  }

  readonly customConfirm = (
    message = '请确认',
    title = '提示',
    onConfirm?: () => void,
    onClose?: () => void,
    onCancel?: () => void,
  ): void => {
    this.set({ confirm: { message, title, onConfirm, onClose, onCancel } })
  }

  /** Answers the question by one of its three callbacks. */
  readonly answerConfirm = (answer: 'onConfirm' | 'onClose' | 'onCancel'): void => {
    const { confirm } = this.get()
    confirm?.[answer]?.()
    // The callback may have asked the next question.
    if (this.get().confirm === confirm) this.set({ confirm: null })
  }

  readonly showTrash = (trashShow: boolean, trashOpen: boolean): void => {
    this.set({ trashShow, trashOpen })
  }
}
