import { useMemo } from 'react'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import type { Size } from './pointer-geometry'
import { stageRenderer } from './stage-renderer'
import styles from './TargetHighlight.module.css'
import { targetFrame } from './target-frame'

/** Frames the sprite that the screens point out. The frame stays where it was when it was asked for. */
export function TargetHighlight({ width, height }: Size) {
  const { vm } = useSession()
  const id = useGui(gui => gui.targets.highlightedTargetId)
  const time = useGui(gui => gui.targets.highlightedTargetTime)
  // A sprite that is pointed out again may have moved.
  const frame = useMemo(() => {
    const drawableId = id === null ? undefined : vm.runtime.getTargetById(id)?.drawableID
    if (drawableId == null || !vm.renderer) return null
    const bounds = vm.renderer.getBounds(drawableId)
    return targetFrame(bounds, stageRenderer(vm).getNativeSize(), { width, height })
  }, [vm, id, time, width, height])
  return frame && <div key={time} className={styles.frame} style={frame} />
}
