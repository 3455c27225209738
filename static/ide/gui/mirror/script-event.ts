import type { BlockLibrary } from '#ide/blocks/library'
import type { MirrorRecord } from '#ide/blocks/mirror'
import type { CaptureEvent } from './capture'

type Workspace = Parameters<BlockLibrary['Xml']['BlockStackToDom']>[0]

/** Changes that name a block alone are told as its whole script, as it is when the event leaves. */
export function scriptEvent(
  { Xml }: BlockLibrary,
  workspace: Workspace,
  { eventType, data }: MirrorRecord,
): CaptureEvent {
  if (typeof data !== 'string') return { eventType, data }
  const write = () => {
    const top = workspace.getBlockById(data)?.getRootBlock()
    const script = top && Xml.BlockStackToDom(workspace, top.id)
    return script ? Xml.domToText(script) : undefined
  }
  return { eventType: 'updateBlock', data: write }
}
