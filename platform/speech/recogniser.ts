/** Turns what the student says into text. */
export interface SpeechRecogniser {
  /** Listens until `stop`, or until it has heard enough by itself. Fails when it could not recognise anything. */
  listen(): Promise<string>
  /** The student has said everything. */
  stop(): void
  /** Lets go of the microphone, and recognises nothing any more. */
  dispose(): void
}
