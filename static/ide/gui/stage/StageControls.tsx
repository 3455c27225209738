import { useIntl } from 'react-intl'
import { captureEvent } from '../capture'
import { Tooltip } from '../kit/Tooltip'
import { useSession } from '../session/use-session'
import { setControlState } from '../store/stage-control'
import { useGui } from '../store/store'
import { GreenFlag, StopSign } from './icons'
import styles from './StageControls.module.css'

/** One button that starts the program, and stops everything from then on. */
export function StageControls() {
  const { vm, store } = useSession()
  const { formatMessage } = useIntl()
  const isOn = useGui(gui => gui.stageControl.isToggleOn)
  const label = isOn
    ? formatMessage({ id: 'gui.controls.stop', defaultMessage: 'Stop' })
    : formatMessage({ id: 'gui.controls.go', defaultMessage: 'Go' })

  const toggle = () => {
    // A mirroring host starts and stops at the same time, not after a long first step.
    captureEvent(vm, null, { eventType: 'updateGui', data: { vmRun: !isOn } })
    if (isOn) return vm.stopAll()
    vm.greenFlag()
    store.dispatch(setControlState(true))
  }

  return (
    <Tooltip text={label} place="top">
      <button
        type="button"
        className={`${styles.run} ${isOn ? styles.on : ''}`}
        aria-label={label}
        onClick={toggle}
      >
        {isOn ? <StopSign /> : <GreenFlag />}
      </button>
    </Tooltip>
  )
}
