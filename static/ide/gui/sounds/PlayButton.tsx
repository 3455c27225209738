/*
 * Renders one button that starts or stops playback, with icon, title and handler all picked by
 * `playing`. It keeps no state: the owner has to change `playing` after a press, and also when the
 * sound ends by itself.
 */
import { useIntl } from 'react-intl'
import { Icon } from '../kit/Icon'
import { Tooltip } from '../kit/Tooltip'
import styles from './PlayButton.module.css'

interface PlayButtonProps {
  playing: boolean
  onPlay(): void
  onStop(): void
}

export function PlayButton({ playing, onPlay, onStop }: PlayButtonProps) {
  const { formatMessage } = useIntl()
  const title = playing
    ? formatMessage({ id: 'gui.soundEditor.stop', defaultMessage: 'Stop' })
    : formatMessage({ id: 'gui.soundEditor.play', defaultMessage: 'Play' })
  return (
    <Tooltip text={title} place="left">
      <button
        type="button"
        data-toggles
        className={styles.play}
        aria-label={title}
        onClick={playing ? onStop : onPlay}
      >
        <Icon name={playing ? 'stop' : 'play'} size={30} />
      </button>
    </Tooltip>
  )
}
