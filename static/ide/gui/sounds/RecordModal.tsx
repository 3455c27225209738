import { useState } from 'react'
import { useIntl } from 'react-intl'
import { encodeWav } from '#common/wav'
import { trimmed } from '#ide/audio/samples'
import type { Recording } from '#ide/audio/sound-recorder'
import type { SoundRecord } from '#ide/vm/sound'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import { useSession } from '../session/use-session'
import { PlaybackStep } from './PlaybackStep'
import { RecordingStep } from './RecordingStep'
import type { Trim } from './TrimView'

interface RecordModalProps {
  onNewSound(sound: SoundRecord): Promise<void>
  onClose(): void
}

/** Records a sound, lets the student hear and trim it, and adds it. */
export function RecordModal({ onNewSound, onClose }: RecordModalProps) {
  const { vm, layers } = useSession()
  const { formatMessage } = useIntl()
  const [held, setHeld] = useState<Recording | null>(null)
  const [encoding, setEncoding] = useState(false)

  async function handleSubmit({ samples, sampleRate }: Recording, { start, end }: Trim) {
    setEncoding(true)
    try {
      const kept = trimmed(samples, start, end)
      const assetId = vm.runtime.storage!.cache('Sound', 'wav', encodeWav(kept, sampleRate))
      await onNewSound({
        name: '录音1',
        format: '',
        dataFormat: 'wav',
        rate: sampleRate,
        sampleCount: kept.length,
        md5: `${assetId}.wav`,
      })
      onClose()
    } catch (error) {
      console.warn(error)
      setEncoding(false)
      layers.customAlert('保存失败，请重试')
    }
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
          onBack={() => setHeld(null)}
          onSubmit={trim => void handleSubmit(held, trim)}
        />
      ) : (
        <RecordingStep onRecorded={setHeld} />
      )}
    </IdeModal>
  )
}
