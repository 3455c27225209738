import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { StageCanvas } from './StageCanvas'
import { WorkQuestion } from './WorkQuestion'
import { WorkReadouts } from './WorkReadouts'
import styles from './WorkStage.module.css'

/** The stage, as large as the page, with what the work shows and asks. */
export function WorkStage({ vm }: { vm: VirtualMachine }) {
  return (
    <main className={styles.page}>
      <StageCanvas vm={vm}>
        <WorkReadouts vm={vm} />
        <WorkQuestion vm={vm} />
      </StageCanvas>
    </main>
  )
}
