/*
 * Leads from recording to playback to the project, with `held` deciding which step is shown. The
 * Save button and a save of the whole project, which comes through useHeld, both end in add(),
 * where one shared promise keeps the sound from being added twice.
 */
import { useRef, useState } from 'react'
import { useIntl } from 'react-intl'
import type { Recording } from '#ide/audio/sound-recorder'
import type { SoundRecord } from '#ide/vm/sound'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import { useHeld } from '../session/use-held'
import { useSession } from '../session/use-session'
import { PlaybackStep } from './PlaybackStep'
import { RecordingStep } from './RecordingStep'
import { soundOf } from './sound-of-recording'

interface RecordModalProps {
  /**
   * Has to reject when the sound was not added, as the dialog closes otherwise.
   */
  onNewSound(sound: SoundRecord): Promise<void>
  onClose(): void
}

/** Records a sound, lets the student hear and trim it, and adds it. Whoever saves the project before that adds it, too. */
export function RecordModal({ onNewSound, onClose }: RecordModalProps) {
  const { vm, layers } = useSession()
  const { formatMessage } = useIntl()
  const [held, setHeld] = useState<Recording | null>(null)
  const [encoding, setEncoding] = useState(false)
  // The addition under way or done. It is a ref because a second caller may come before the next
  // render.
  const adding = useRef<Promise<void>>(undefined)

  const add = (recording: Recording) => {
    // Later callers get the first promise, and the recording they pass is ignored.
    adding.current ??= addRecording(recording)
    return adding.current
  }
  useHeld(held, { add, addition: soundOf })

  async function addRecording(recording: Recording) {
    setEncoding(true)
    try {
      const { item, data } = soundOf(recording)
      // The data goes into the storage first, since the sound refers to it by the id that comes
      // back.
      const assetId = vm.runtime.storage!.cache('Sound', 'wav', data)
      await onNewSound({ ...item, md5: `${assetId}.wav` })
      onClose()
    } catch (error) {
      console.warn(error)
      // Forgotten, so that another press tries again.
      adding.current = undefined
      setEncoding(false)
      layers.customAlert('保存失败，请重试')
      // A save of the project that waits for this must fail, too. The Save button drops the error,
      // as the alert has told the student.
      throw error
    }
  }
  /** @param recording nothing when somebody has asked just before */
  async function addUnfinished(recording?: Recording) {
    // Moves the dialog to the playback step, where the recording is still at hand if adding it
    // fails.
    if (recording) setHeld(recording)
    await (recording ? add(recording) : adding.current)
  }

  return (
    <IdeModal
      contentLabel={formatMessage({ id: 'gui.recordModal.title', defaultMessage: 'Record Sound' })}
      onRequestClose={onClose}
    >
      <ModalHeader title="录音" onRequestClose={onClose} />
      {held ? (
        <PlaybackStep
          recording={held}
          encoding={encoding}
          onTrim={({ start, end }) => setHeld({ ...held, trimStart: start, trimEnd: end })}
          onBack={() => setHeld(null)}
          onSubmit={() => void add(held).catch(() => {})}
        />
      ) : (
        <RecordingStep onRecorded={setHeld} onLeft={addUnfinished} />
      )}
    </IdeModal>
  )
}
