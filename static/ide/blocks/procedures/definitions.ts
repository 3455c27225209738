import type * as Blockly from 'blockly/core'
import { freeCode, readSignature, writeSignature } from './signature'
import type { ProcedureBlock } from './words-and-arguments'

/** The blocks that the sprite's scripts define. */
export function definitions(workspace: Blockly.WorkspaceSvg) {
  return workspace
    .getBlocksByType('procedures_definition', true)
    .flatMap(hat => (hat.getInputTargetBlock('custom_block') as ProcedureBlock | null) ?? [])
}

/** The same signature, unless another block than `own` has its words already. */
export function withFreeCode(
  mutation: Element,
  workspace: Blockly.WorkspaceSvg,
  own?: ProcedureBlock,
): Element {
  const signature = readSignature(mutation)
  const others = definitions(workspace).filter(prototype => prototype !== own)
  const taken = others.map(prototype => prototype.getProcCode())
  return writeSignature({ ...signature, code: freeCode(signature.code, taken) })
}
