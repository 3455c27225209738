import type { ComponentType } from 'react'

export interface PaintEditorProps {
  /** The costume of the edited target that is painted on. */
  selectedCostumeIndex: number
  /** The edited target is the stage. */
  isStage: boolean
  /** The editor has closed. */
  onCancel(): void
}

/** What "绘制" opens. While there is none, whatever would open it is disabled. */
export const PaintEditor = null as ComponentType<PaintEditorProps> | null
