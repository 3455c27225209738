/*
 * Shows a finished recording with its waveform, trim handles, a play button and the choice to save
 * it or record again. The trim lives in the recording that the parent passes in: a moved handle
 * goes up through onTrim and comes back as new props. What is playing is known only here.
 */
import { useState } from 'react'
import { FormattedMessage } from 'react-intl'
import { AudioBufferPlayer } from '#ide/audio/audio-buffer-player'
import type { Recording } from '#ide/audio/sound-recorder'
import { Button } from '../kit/Button'
import { PlayButton } from './PlayButton'
import styles from './RecordModal.module.css'
import { type Trim, TrimView } from './TrimView'
import { useDialogPlayback } from './use-dialog-playback'
import { LevelMeter } from './Waveform'

interface PlaybackStepProps {
  recording: Recording
  /** It is being saved. */
  encoding: boolean
  /**
   * Gets both edges as shares of the whole length, not as seconds.
   */
  onTrim(trim: Trim): void
  onBack(): void
  onSubmit(): void
}

/** The recording, to be heard and trimmed. */
export function PlaybackStep(props: PlaybackStepProps) {
  const { recording, encoding, onTrim, onBack, onSubmit } = props
  const { samples, sampleRate, levels, trimStart: start, trimEnd: end } = recording
  // Kept for as long as the step is shown. A trim replaces the recording object but not its
  // samples, so the player stays right; other samples need a new mount.
  const [player] = useState(() => new AudioBufferPlayer(samples, sampleRate))
  // `playhead` is null while nothing plays, which is what the play button goes by.
  const { playhead, play, stop } = useDialogPlayback()
  return (
    <div className={styles.body}>
      <div className={styles.wave}>
        <LevelMeter width={20} height={172} level={0} />
        <TrimView
          width={480}
          height={150}
          levels={levels}
          duration={samples.length / sampleRate}
          playhead={playhead}
          trim={{ start, end }}
          onTrim={onTrim}
        />
      </div>
      <PlayButton playing={playhead !== null} onPlay={() => play(player, start, end)} onStop={stop} />
      <footer className={styles.buttons}>
        <Button disabled={encoding} onClick={onSubmit}>
          {encoding ? (
            <FormattedMessage id="gui.playbackStep.loadingMsg" defaultMessage="Loading..." />
          ) : (
            <FormattedMessage id="gui.playbackStep.saveMsg" defaultMessage="Save" />
          )}
        </Button>
        <Button quiet disabled={encoding} onClick={onBack}>
          <FormattedMessage id="gui.playbackStep.reRecordMsg" defaultMessage="Re-record" />
        </Button>
      </footer>
    </div>
  )
}
