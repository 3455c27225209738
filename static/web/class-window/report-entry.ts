import { useScratchStore } from '../shell/stores/scratch'

/** The student counts as present once the lesson is near, not hours before. */
export async function reportEntry(): Promise<void> {
  const scratch = useScratchStore()
  if (!scratch.soonClass2() || !(await scratch.ENTER_CLASS())) setTimeout(reportEntry, 5000)
}
