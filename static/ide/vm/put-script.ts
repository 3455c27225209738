import { blocksFromXML } from './block-xml'
import type { DrawableTarget } from './drawable-target'
import { findVariables } from './shared-variables'

/**
 * Brings one script into the state that another IDE tells, as XML: its blocks leave wherever they stood. Variables
 * that only the other IDE has are found here by their name, or made.
 */
export function putScript(target: DrawableTarget, text: string): void {
  const { blocks, runtime } = target
  const root = new DOMParser().parseFromString(text, 'text/xml').documentElement
  const records = root.querySelector('parsererror') ? [] : blocksFromXML(root)
  const [top] = records
  if (!top || top.shadow || records.some(({ id, opcode }) => !id || !opcode))
    throw new Error('The script is no proper XML')

  const place = blocks.getScripts().indexOf(top.id)
  for (const { id } of records) {
    const old = blocks.getBlock(id)
    if (old) blocks.takeOut(old)
  }
  const locals = new Set([...root.querySelectorAll('field[islocal=true]')].map(({ id }) => id))
  for (const { fields } of records) {
    for (const { id, value } of Object.values(fields)) {
      const known = id ? target.lookupVariableById(id) : undefined
      const newName = String(value)
      if (!known || target.lookupVariableByNameAndType(newName, known.type)) continue
      const names = { varId: known.id, varType: known.type, oldName: known.name, newName }
      blocks.blocklyListen({ type: 'var_rename', ...names }, runtime)
    }
  }
  findVariables(target, records, id => locals.has(id))
  for (const record of records) {
    // It comes with its comment below.
    delete record.comment
    blocks.createBlock(record, runtime)
  }
  if (place >= 0) blocks.moveScript(top.id, place)

  const ids = new Set(records.map(({ id }) => id))
  for (const { id, blockId } of Object.values(target.comments))
    if (blockId && ids.has(blockId)) delete target.comments[id]
  for (const comment of root.querySelectorAll('comment')) {
    const [x, y, w, h] = ['x', 'y', 'w', 'h'].map(name => Number(comment.getAttribute(name)) || 0)
    delete target.comments[comment.id]
    const isFolded = comment.getAttribute('minimized') === 'true'
    target.createComment(
      comment.id,
      comment.parentElement!.id,
      comment.textContent ?? '',
      x!,
      y!,
      w,
      h,
      isFolded,
    )
  }
}

/** Deletes a block and, unless the stack closes the gap, what hangs below it. */
export function dropBlock({ blocks, comments }: DrawableTarget, id: string, healStack = false): void {
  for (let block = blocks.getBlock(id); block; ) {
    const next: string | null = healStack ? null : block.next
    blocks.takeOut(block)
    block = blocks.getBlock(next)
  }
  for (const { id, blockId } of Object.values(comments))
    if (blockId && !blocks.getBlock(blockId)) delete comments[id]
}
