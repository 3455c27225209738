/*
 * Draws a single button whose label, look and action follow one flag in the GUI store. A press
 * changes nothing here by itself: the button turns over once the session's call has changed that
 * flag.
 */
import { useIntl } from 'react-intl'
import { Tooltip } from '../kit/Tooltip'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { GreenFlag, StopSign } from './icons'
import styles from './StageControls.module.css'

/** One button that starts the program, and stops everything from then on. */
export function StageControls() {
  // Both are passed on as bare handlers, so they run without the session as "this".
  const { greenFlag, stopAll } = useSession()
  const { formatMessage } = useIntl()
  const isOn = useGui(gui => gui.stageControl.isToggleOn)
  const label = isOn
    ? formatMessage({ id: 'gui.controls.stop', defaultMessage: 'Stop' })
    : formatMessage({ id: 'gui.controls.go', defaultMessage: 'Go' })

  return (
    <Tooltip text={label} place="left">
      <button
        type="button"
        data-toggles
        className={`${styles.run} ${isOn ? styles.on : ''}`}
        aria-label={label}
        onClick={isOn ? stopAll : greenFlag}
      >
        {isOn ? <StopSign /> : <GreenFlag />}
      </button>
    </Tooltip>
  )
}
