import type { BlockLibrary } from '#ide/blocks/library'
import type { MirrorRecord } from '#ide/blocks/mirror'
import type { CaptureEvent } from './capture'

type Workspace = Parameters<BlockLibrary['Xml']['BlockStackToDom']>[0]

/** The script under the pointer: while it is dragged, only its place changes. */
let dragged: { id: string; script: Element } | undefined

/** Changes that name a block alone are told as its whole script, as it is when the event leaves. */
export function scriptEvent(
  { Xml }: BlockLibrary,
  workspace: Workspace,
  { eventType, data }: MirrorRecord,
): CaptureEvent {
  const isDragStep = eventType === 'dragBlock'
  if (!isDragStep) dragged = undefined
  if (typeof data !== 'string' || eventType === 'updateBlock') return { eventType, data }

  const write = () => {
    const top = workspace.getBlockById(data)?.getRootBlock()
    if (!top) return undefined
    const known = isDragStep && dragged?.id === top.id ? dragged.script : undefined
    const script = known ?? Xml.BlockStackToDom(workspace, top.id)
    if (!script) return undefined
    const { x, y } = top.getRelativeToSurfaceXY()
    script.setAttribute('x', String(x))
    script.setAttribute('y', String(y))
    if (isDragStep) dragged = { id: top.id, script }
    return Xml.domToText(script)
  }
  return { eventType: 'updateBlock', data: write, subject: data }
}
