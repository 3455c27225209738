import type { SpeechRecogniser } from './recogniser'

/** The tablet app's own recogniser. It answers every start by one of the two callbacks, also after a stop. */
export interface TabletSpeech {
  start?(onResult: (text: string) => void, onError: () => void): void
  stop?(): void
}

export function tabletRecogniser(speech: TabletSpeech = {}): SpeechRecogniser {
  const stop = () => speech.stop?.()
  return {
    listen: () =>
      new Promise<string>((resolve, reject) => {
        const fail = () => reject(new Error('The tablet app recognised nothing'))
        if (speech.start) speech.start(resolve, fail)
        else fail()
        // Also after an answer of its own it goes on until it is told.
      }).finally(stop),
    stop,
    dispose: stop,
  }
}
