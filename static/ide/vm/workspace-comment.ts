/*
 * Holds a workspace note and writes it as XML, with its id and text escaped. Sizes are raised to
 * the minimum in the constructor, not in toXML.
 */
import { escapeXml } from '#common/xml-text'
import { uniqueId } from './unique-id'

const minimumSize = 20

/**
 * A missing or non-numeric size counts as 0 and so becomes 20; 5 also gives 20, while 150 stays.
 */
const size = (value: unknown) => Math.max(minimumSize, Number(value) || 0)

/** A note in the blocks workspace, loose or attached to a block. */
export class WorkspaceComment {
  id: string
  text: string
  x: number
  y: number
  width: number
  height: number
  minimized: boolean
  blockId: string | null

  constructor(
    id: string | null | undefined,
    text: string,
    x: number,
    y: number,
    width?: number,
    height?: number,
    minimized = false,
  ) {
    this.id = id || uniqueId()
    this.text = text
    this.x = x
    this.y = y
    this.width = size(width)
    this.height = size(height)
    this.minimized = minimized
    // Every note starts loose; toXML calls it pinned once this is not null.
    this.blockId = null
  }

  toXML(): string {
    const { id, x, y, width, height, blockId, minimized, text } = this
    return `<comment id="${escapeXml(id)}" x="${Number(x)}" y="${Number(y)}" w="${width}" h="${height}" pinned="${blockId !== null}" minimized="${minimized}">${escapeXml(text)}</comment>`
  }
}
