/*
 * Listens to the microphone from mount to unmount and records between two presses of the button.
 * Each loudness that the recorder reports moves the meter, and while a recording runs it is also
 * appended to `levels`. A stop by the button or by the time limit goes to onRecorded; one forced
 * by a save of the project goes through useHeld to onLeft.
 */
import { useEffect, useRef, useState } from 'react'
import { useIntl } from 'react-intl'
import { type Recording, SoundRecorder } from '#ide/audio/sound-recorder'
import { AUDIO_MAX_DURATION } from '../assets/size-limits'
import { Icon } from '../kit/Icon'
import { useHeld } from '../session/use-held'
import { useSession } from '../session/use-session'
import styles from './RecordModal.module.css'
import { soundOf } from './sound-of-recording'
import { LevelMeter, Waveform } from './Waveform'

interface RecordingStepProps {
  onRecorded(recording: Recording): void
  /** The project is saved or left before the student has stopped. */
  onLeft(recording?: Recording): Promise<void>
}

/** Has the microphone for as long as it is shown. */
export function RecordingStep({ onRecorded, onLeft }: RecordingStepProps) {
  const { layers } = useSession()
  const { formatMessage } = useIntl()
  const audioRecorder = useRef<SoundRecorder>(undefined)
  const [listening, setListening] = useState(false)
  const [level, setLevel] = useState(0)
  /** Of the running recording. */
  const [levels, setLevels] = useState<number[] | null>(null)
  const [recordTime, setRecordTime] = useState(0)
  // An empty array counts, too: recording has begun, but no loudness has come yet.
  const recording = levels !== null

  useEffect(() => {
    const recorder = new SoundRecorder()
    audioRecorder.current = recorder
    void recorder.startListening(
      () => setListening(true),
      heard => {
        setLevel(heard)
        // Null stays null, so nothing is collected before the start. The updater form is needed
        // because this callback is made once, at mount, and would go on seeing the `levels` of
        // that render.
        setLevels(levels => levels && [...levels, heard])
      },
      error => {
        console.warn('No microphone:', error)
        setListening(false)
        setLevel(0)
        layers.customAlert(
          formatMessage({ id: 'gui.recordingStep.alertMsg', defaultMessage: 'Could not start recording' }),
        )
      },
    )
    // Runs also when the dialog is closed in the middle of a recording.
    return () => recorder.dispose()
  }, [])

  useEffect(() => {
    if (!recording) return
    // The last recording's seconds would otherwise be counted on, and could reach the limit too
    // early.
    setRecordTime(0)
    const recorderTimer = setInterval(() => setRecordTime(seconds => seconds + 1), 1000)
    return () => clearInterval(recorderTimer)
  }, [recording])
  useEffect(() => {
    // Looked at once for each tick: were the limit 3, the third tick would stop the recording.
    if (recording && recordTime >= AUDIO_MAX_DURATION) handleStopRecording()
  }, [recordTime])
  // Nothing is held before the first level has come. Each level makes a new array, so useHeld
  // holds it anew and the mark of the edits changes while the student records.
  useHeld(levels?.length ? levels : null, {
    // Ends the recording early and hands it to the parent, whose promise the save then waits for.
    add: () => onLeft(stopRecording()),
    // Reads what is recorded so far and, unlike `add`, does not stop the recorder.
    addition: () => soundOf(audioRecorder.current!.recording),
  })

  function handleRecord() {
    audioRecorder.current!.startRecording()
    // Empty, not null: this switches `recording` on, which starts the timer and turns the button
    // into a stop button.
    setLevels([])
  }
  function stopRecording(): Recording | undefined {
    const recorded = audioRecorder.current!.stop()
    // Ends the hold and the timer along with the recording.
    setLevels(null)
    // Stopped at once, there is nothing to keep.
    return recorded.samples.length ? recorded : undefined
  }
  function handleStopRecording() {
    const recorded = stopRecording()
    if (recorded) onRecorded(recorded)
  }

  return (
    <div className={styles.body}>
      <div className={styles.wave}>
        <LevelMeter width={20} height={172} level={level} />
        <div className={styles.box}>
          {levels?.length ? (
            <Waveform width={440} height={150} levels={levels} />
          ) : (
            <p>{listening ? '点击下面按钮开始录音' : '需要开启麦克风权限'}</p>
          )}
        </div>
      </div>
      <button
        type="button"
        data-toggles
        className={styles.record}
        // What came before the microphone was unplugged can still be kept.
        disabled={!listening && !recording}
        aria-label={recording ? '停止录音' : '开始录音'}
        onClick={recording ? handleStopRecording : handleRecord}
      >
        {recording ? (
          <span className={styles.stop}>
            <Icon name="stop" size={30} />
          </span>
        ) : (
          <svg width="52" height="52" aria-hidden>
            <circle cx="26" cy="26" r="25" />
            <circle className={styles.loudness} cx="26" cy="26" r={27 + 5 * level} />
          </svg>
        )}
      </button>
      <p className={styles.caption}>{recording ? `${recordTime}/${AUDIO_MAX_DURATION}` : '点击开始'}</p>
    </div>
  )
}
