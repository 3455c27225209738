/*
 * Takes the student from the first press to a submitted text. A SpeechRecorder reports status,
 * seconds and text, and each report replaces the state from which the label and the visible
 * buttons are derived. Start and stop go to the recorder through a ref, while restarting only puts
 * the shown state back to idle. Submitting hands the outcome to onSpeechTexted and leaves the
 * state as it is.
 */
import { useEffect, useRef, useState } from 'react'
import { resample } from '#ide/audio/resampler'
import { sharedAudioContext } from '#ide/audio/shared-audio-context'
import type { SpeechRecogniser } from '#platform/speech/recogniser'
import { ServiceRecogniser } from '#platform/speech/service-recogniser'
import { SpeechRecorder, type SpeechStatus, speechStatus } from '#platform/speech/speech-recorder'
import { tabletRecogniser } from '#platform/speech/tablet-recogniser'
import { idePage, tabletBridge } from '../page'
import type { IdeApi } from '../server/ide-api'
import { useSession } from '../session/use-session'
import { BusyRing, CheckMark, Microphone, RestartArrow, StopSign } from './icons'
import styles from './SpeechInput.module.css'

export interface SpeechInputProps {
  /** 1 with the recognised text, 2 with none when nothing could be recognised. */
  onSpeechTexted(status: 1 | 2, text: string | null): void
}

/**
 * What the recorder reported last. Idle carries neither seconds nor text, so whoever reads them
 * supplies 0 and an empty text.
 */
interface Speech {
  status: SpeechStatus
  seconds?: number
  text?: string
}

const idle: Speech = { status: speechStatus.idle }

/**
 * Two seconds into a recording with a MAX_TIME of 15 this gives "2/15". An empty recognised text
 * gets a message of its own, and a status that no line names ends at the hint to start.
 */
export function speechLabel({ status, seconds = 0, text = '' }: Speech): string {
  if (status === speechStatus.recording) return `${seconds}/${SpeechRecorder.MAX_TIME}`
  if (status === speechStatus.recognising) return '识别中...'
  if (status === speechStatus.recognised) return text || '识别内容为空'
  return status === speechStatus.failed ? '识别异常' : '点击开始'
}

/** Where the student speaks to a program that listens. */
export function SpeechInput({ onSpeechTexted }: SpeechInputProps) {
  const { api } = useSession()
  const [speech, setSpeech] = useState(idle)
  // Null until the effect has run, hence the optional calls in the buttons. A ref suits it, since
  // changing the recorder need not draw anything.
  const recorder = useRef<SpeechRecorder>(null)
  useEffect(() => {
    const shown = new SpeechRecorder(recogniser(api), (status, seconds, text) =>
      setSpeech({ status, seconds, text }),
    )
    recorder.current = shown
    // Disposes the recorder of this very run, whatever the ref holds by then: another api makes
    // another recorder.
    return () => shown.dispose()
  }, [api])

  const { status, text = '' } = speech
  // A failure can be submitted like a text, so both ends show the same two buttons.
  const isOver = status === speechStatus.recognised || status === speechStatus.failed
  return (
    <div className={styles.speech}>
      <output data-speech className={styles.label}>
        {speechLabel(speech)}
      </output>
      <div className={styles.controls}>
        {status === speechStatus.idle && (
          <button type="button" title="开始录音" onClick={() => recorder.current?.startRecording()}>
            <Microphone />
          </button>
        )}
        {status === speechStatus.recording && (
          <button type="button" title="结束录音" onClick={() => recorder.current?.stopRecording()}>
            <StopSign />
          </button>
        )}
        {status === speechStatus.recognising && (
          <span className={styles.busy}>
            <BusyRing />
          </span>
        )}
        {isOver && (
          <>
            <button type="button" title="重新录音" onClick={() => setSpeech(idle)}>
              <RestartArrow />
            </button>
            <button
              type="button"
              title="提交"
              className={styles.submit}
              onClick={() =>
                status === speechStatus.recognised ? onSpeechTexted(1, text) : onSpeechTexted(2, null)
              }
            >
              <CheckMark />
            </button>
          </>
        )}
      </div>
    </div>
  )
}

/** The tablet app has its own; everywhere else the service recognises. */
function recogniser(api: IdeApi): SpeechRecogniser {
  // Asked when a recorder is made, so a bridge that turns up later is used only by the next
  // recorder.
  const tablet = tabletBridge()
  if (tablet) return tabletRecogniser(tablet.SpeechRecognizerManager)
  return new ServiceRecogniser({
    context: sharedAudioContext(),
    send: api.speech2Text,
    resample,
    // customAlert is looked up anew for each message, and where the page has none the message is
    // dropped.
    tell: message => idePage.customAlert?.(message),
  })
}
