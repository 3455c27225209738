import * as Blockly from 'blockly/core'
import { type Part, partsOf, readSignature, type Signature, writeSignature } from './signature'

/** What was in an argument's input before the block was built anew. */
interface Held {
  block: Blockly.BlockSvg | null
  shadow: Element | null
}

type ArgumentType = 's' | 'b'
export type ConnectionMap = Record<string, Held | null>

/** A block whose words and arguments come from its mutation. */
export interface ProcedureBlock extends Blockly.BlockSvg, ProcedureMethods {
  signature: Signature
  /** Calls fill their inputs with a text to type in; those of a loaded script bring their own. */
  generateShadows_: boolean
  /** Puts one argument into its new input. */
  populateArgument_(
    type: ArgumentType,
    index: number,
    held: ConnectionMap,
    id: string,
    input: Blockly.Input,
  ): void
}

type ProcedureMethods = typeof ProcedureUtils

/** The methods that the student's own blocks share. */
export const ProcedureUtils = {
  getProcCode(this: ProcedureBlock) {
    return this.signature.code
  },

  getWarp(this: ProcedureBlock) {
    return this.signature.warp
  },

  setWarp(this: ProcedureBlock, warp: boolean) {
    this.signature.warp = warp
  },

  definitionMutationToDom(this: ProcedureBlock): Element {
    return writeSignature(this.signature)
  },

  definitionDomToMutation(this: ProcedureBlock, mutation: Element) {
    this.signature = readSignature(mutation)
    this.updateDisplay_()
  },

  /** Draws the block from its signature; what sits in its arguments stays there. */
  updateDisplay_(this: ProcedureBlock) {
    const held = this.takeArguments_()
    this.removeAllInputs_()
    for (const part of partsOf(this.signature.code)) this.addPart_(part, held)
    for (const rest of Object.values(held)) if (rest?.block?.isShadow()) rest.block.dispose(false)
  },

  addPart_(this: ProcedureBlock, part: Part, held: ConnectionMap) {
    if ('label' in part) return this.addLabelField_(part.label)
    const id = this.signature.argumentIds[part.index]
    if (!id) return
    const input = this.appendValueInput(id)
    if (part.type === 'b') input.setCheck('Boolean')
    this.populateArgument_(part.type, part.index, held, id, input)
  },

  takeArguments_(this: ProcedureBlock): ConnectionMap {
    const held: ConnectionMap = {}
    for (const { name, connection } of this.inputList) {
      if (!connection) continue
      const block = connection.targetBlock() as Blockly.BlockSvg | null
      held[name] = { block, shadow: connection.getShadowDom(!!block) }
      block?.outputConnection.disconnect()
      connection.setShadowDom(null)
    }
    return held
  },

  removeAllInputs_(this: ProcedureBlock) {
    for (const input of this.inputList) input.dispose()
    this.inputList = []
  },

  addLabelField_(this: ProcedureBlock, text: string) {
    this.appendDummyInput().appendField(text)
  },

  buildShadowDom_(this: ProcedureBlock, _type: ArgumentType): Element {
    return Blockly.utils.xml.textToDom('<shadow type="text"><field name="TEXT"></field></shadow>')
  },

  attachShadow_(this: ProcedureBlock, input: Blockly.Input, type: ArgumentType) {
    if (type !== 'b') input.connection!.setShadowDom(this.buildShadowDom_(type))
  },

  populateArgumentOnCaller_(
    this: ProcedureBlock,
    type: ArgumentType,
    _index: number,
    held: ConnectionMap,
    id: string,
    input: Blockly.Input,
  ) {
    const before = held[id]
    if (before?.block) {
      held[input.name] = null
      before.block.outputConnection.connect(input.connection!)
      if (type !== 'b' && this.generateShadows_)
        input.connection!.setShadowDom(before.shadow ?? this.buildShadowDom_(type))
    } else if (this.generateShadows_) this.attachShadow_(input, type)
  },
}
