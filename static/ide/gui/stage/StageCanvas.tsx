/*
 * Stacks the stage's picture and its overlays in one box. The GUI store and the stage state decide
 * which optional layers are present, and the size from the caller goes to the monitors, the
 * highlight and the ranking, so that they agree on it.
 */
import { MonitorList } from '../monitors/MonitorList'
import type { StageDimensions } from '../store/stage-dimensions'
import { useGui } from '../store/store'
import { ColorPicker } from './ColorPicker'
import { isEditorStage } from './editor-stage'
import { ProgramInputs } from './ProgramInputs'
import { RankingList } from './RankingList'
import styles from './StageCanvas.module.css'
import { StagePicture } from './StagePicture'
import { useStageState } from './stage-state'
import { TargetHighlight } from './TargetHighlight'

/** The stage's picture, with what lies over it. */
export function StageCanvas({ stageSize }: { stageSize: StageDimensions }) {
  const isPicking = useGui(gui => gui.colorPicker.active)
  const isEditing = useGui(isEditorStage)
  const isToggleOn = useGui(gui => gui.stageControl.isToggleOn)
  // A ranking may outlast the run in this state; the toggle hides it then, and an empty list shows
  // nothing either.
  const ranking = useStageState(state => state.ranking)
  return (
    <div className={`${styles.stage} ${isPicking ? styles.picking : ''}`}>
      <StagePicture />
      <MonitorList draggable={isEditing} stageSize={stageSize} />
      <TargetHighlight width={stageSize.width} height={stageSize.height} />
      {isToggleOn && ranking && ranking.length > 0 && <RankingList data={ranking} stageSize={stageSize} />}
      {isPicking && <ColorPicker />}
      <ProgramInputs />
    </div>
  )
}
