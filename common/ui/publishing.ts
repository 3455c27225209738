/** Texts of a published work. Spelled so by the service. */
export interface PublishForm {
  name: string
  description: string
  operation_guide: string
}

/** A spoken note about a work. */
export interface VoiceNote {
  /** MP3. */
  file: Blob
  seconds: number
}

/** What the student wants to publish. It goes from step to step, and a step that is tried again finds it as it was. */
export interface PublishOrder extends PublishForm {
  note?: Blob
  /** Address of the stored note; the step that stores it puts it here. */
  audioUrl: string
}

export type PublishStep = (order: PublishOrder) => Promise<unknown>

/** How the client around a dialog speaks to the student. */
export interface DialogFeedback {
  warn(text: string): void
  error(text: string): void
  /** Covers the window while something must not be disturbed. */
  cover: { show(text: string): void; hide(): void }
  /** Fails when the student refuses. */
  confirm(question: { title: string; msg: string }): Promise<void>
}
