/*
 * Draws the sound editor: name, undo and redo, trimming, the waveform, playback and a row of
 * effects. It has no state of its own; what it shows comes in as props and each press goes to a
 * callback, so the caller decides what happens to the sound. The trim button changes its icon,
 * title and highlight with `trim`, and the play button follows `playhead`.
 */
import { useIntl } from 'react-intl'
import { type EffectType, effectTypes } from '#ide/audio/audio-effects'
import { BufferedField } from '../kit/BufferedField'
import { Icon, type IconName } from '../kit/Icon'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import { Tooltip } from '../kit/Tooltip'
import { PlayButton } from './PlayButton'
import styles from './SoundEditorView.module.css'
import { type Trim, TrimView } from './TrimView'

interface SoundEditorViewProps {
  name: string
  /**
   * Loudness of each part of the waveform. The caller rounds the size of a part up, so there may
   * be fewer than its 300: 1000 samples give parts of ceil(1000 / 300) = 4 samples, and thus 250
   * levels.
   */
  chunkLevels: readonly number[]
  /**
   * In seconds; 0 when the caller has no buffer.
   */
  duration: number
  /**
   * Null while nothing plays.
   */
  playhead: number | null
  /**
   * Edges as shares of the length, 0.05 and 0.95 when trimming begins. Null while the student is
   * not trimming.
   */
  trim: Trim | null
  canUndo: boolean
  canRedo: boolean
  /**
   * The caller ignores a blank name, and `name` then stays as it was.
   */
  onChangeName(name: string): void
  onUndo(): void
  onRedo(): void
  /** Begins to trim, or keeps what lies between the handles. */
  onActivateTrim(): void
  /**
   * Moves the handles only; the samples stay as they are until onActivateTrim.
   */
  onSetTrim(trim: Trim): void
  onPlay(): void
  onStop(): void
  /**
   * The caller queues effects one after the other, so these buttons stay enabled while one is at
   * work.
   */
  onEffect(effect: EffectType): void
  onCancel(): void
}

/**
 * In the order of the buttons. `effect` is also the React key, so each one may stand here only
 * once. What remains of an entry without `effect` and `icon` goes to formatMessage as it is, so a
 * further field would end up there, too.
 */
const effects: { effect: EffectType; icon: IconName; id: string; defaultMessage: string }[] = [
  { effect: effectTypes.FASTER, icon: 'faster', id: 'gui.soundEditor.faster', defaultMessage: 'Faster' },
  { effect: effectTypes.SLOWER, icon: 'slower', id: 'gui.soundEditor.slower', defaultMessage: 'Slower' },
  { effect: effectTypes.ECHO, icon: 'echo', id: 'gui.soundEditor.echo', defaultMessage: 'Echo' },
  { effect: effectTypes.ROBOT, icon: 'robot', id: 'gui.soundEditor.robot', defaultMessage: 'Robot' },
  { effect: effectTypes.LOUDER, icon: 'louder', id: 'gui.soundEditor.louder', defaultMessage: 'Louder' },
  { effect: effectTypes.SOFTER, icon: 'softer', id: 'gui.soundEditor.softer', defaultMessage: 'Softer' },
  { effect: effectTypes.REVERSE, icon: 'reverse', id: 'gui.soundEditor.reverse', defaultMessage: 'Reverse' },
]

export function SoundEditorView(props: SoundEditorViewProps) {
  const { name, trim, playhead, onCancel } = props
  const { formatMessage } = useIntl()
  const undo = formatMessage({ id: 'gui.soundEditor.undo', defaultMessage: 'Undo' })
  const redo = formatMessage({ id: 'gui.soundEditor.redo', defaultMessage: 'Redo' })
  return (
    <IdeModal contentLabel="编辑声音" onRequestClose={onCancel} workplace>
      <ModalHeader title="声音" onRequestClose={onCancel} />
      <div className={styles.body}>
        <div className={styles.row}>
          <label className={styles.name}>
            {formatMessage({ id: 'gui.soundEditor.sound', defaultMessage: 'Sound' })}
            <BufferedField kind="text" tabIndex={1} value={name} onSubmit={props.onChangeName} />
          </label>
          <StepButton title={undo} icon="back" disabled={!props.canUndo} onClick={props.onUndo} />
          <StepButton title={redo} icon="redo" disabled={!props.canRedo} onClick={props.onRedo} />
          <IconButton
            icon={trim ? 'check' : 'scissors'}
            title={
              trim
                ? formatMessage({ id: 'gui.soundEditor.save', defaultMessage: 'Save' })
                : formatMessage({ id: 'gui.soundEditor.trim', defaultMessage: 'Trim' })
            }
            highlighted={trim !== null}
            toggles
            onClick={props.onActivateTrim}
          />
          <button type="button" className={styles.close} onClick={onCancel}>
            关闭
          </button>
        </div>
        <TrimView
          width={600}
          height={160}
          levels={props.chunkLevels}
          duration={props.duration}
          playhead={playhead}
          trim={trim}
          onTrim={props.onSetTrim}
        />
        <div className={styles.row}>
          <PlayButton playing={playhead !== null} onPlay={props.onPlay} onStop={props.onStop} />
          {effects.map(({ effect, icon, ...message }) => (
            <IconButton
              key={effect}
              icon={icon}
              title={formatMessage(message)}
              onClick={() => props.onEffect(effect)}
            />
          ))}
        </div>
      </div>
    </IdeModal>
  )
}

interface IconButtonProps {
  icon: IconName
  title: string
  /**
   * Left out, the button has its plain look.
   */
  highlighted?: boolean
  /** The next press does something else. */
  toggles?: true
  onClick(): void
}

/**
 * The title is visible text here, so there is neither a tooltip nor a separate label. Without
 * `toggles`, React leaves the data attribute off.
 */
function IconButton({ icon, title, highlighted, toggles, onClick }: IconButtonProps) {
  return (
    <button
      type="button"
      data-toggles={toggles}
      className={`${styles.icon} ${highlighted ? styles.highlighted : ''}`}
      onClick={onClick}
    >
      <Icon name={icon} size={26} />
      {title}
    </button>
  )
}

/**
 * Shows only the icon, so the title goes into the tooltip and the aria-label. All other props,
 * here `disabled` and `onClick`, are spread onto the button element; `highlighted` and `toggles`
 * would land there as well, so they are not for this button.
 */
function StepButton({ icon, title, ...button }: IconButtonProps & { disabled: boolean }) {
  return (
    <Tooltip text={title}>
      <button type="button" className={styles.step} aria-label={title} {...button}>
        <Icon name={icon} />
      </button>
    </Tooltip>
  )
}
