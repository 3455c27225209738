/*
 * Makes the block in the dialog editable in place: words and argument names are text fields, and
 * new parts go in at the end. What is typed lives in the fields until `readParts_` collects it, so
 * each change first reads the parts back, then updates `signature`, and then calls
 * `updateDisplay_`. The code and the three argument lists have to agree by that call, as arguments
 * are matched to names by position. The finished signature leaves through `mutationToDom`.
 */
import * as Blockly from 'blockly/core'
import { composes } from '#common/ui/typing'
import type { Behaviour, Behaviours } from '../behaviours'
import { registerField } from '../fields/register'
import { emptySignature } from './blocks'
import { codeOf, distinct, type Part, writeSignature } from './signature'
import { type ConnectionMap, type ProcedureBlock, ProcedureUtils } from './words-and-arguments'

/** A word or argument name in the signature that is being made: typed in place, with a button that removes it. */
export class FieldPart extends Blockly.FieldTextInput {
  protected override showEditor_(event?: Event) {
    super.showEditor_(event)
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'blockPartRemove'
    button.textContent = Blockly.Msg.PROCEDURES_REMOVE_PART!
    // Preventing the default keeps the press from moving the focus out of the text input. Both
    // popups are closed before the removal, while the field that owns them is still there.
    button.addEventListener('pointerdown', pressed => {
      pressed.preventDefault()
      Blockly.WidgetDiv.hideIfOwner(this)
      Blockly.DropDownDiv.hideIfOwner(this, true)
      this.remove()
    })
    Blockly.DropDownDiv.getContentDiv().append(button)
    Blockly.DropDownDiv.setColour('#fff', '#c6c9d8')
    // The focus stays in the text.
    Blockly.DropDownDiv.showPositionedByField(this, undefined, undefined, false)
  }

  protected override onHtmlInputKeyDown_(event: KeyboardEvent) {
    if (composes(event)) return
    super.onHtmlInputKeyDown_(event)
    // It ends the typing, and not the dialog.
    if (event.key === 'Escape') event.stopPropagation()
  }

  /** In words that were there before, the last ones are to be typed over. */
  markEnd(length: number) {
    // With "jump label" in the input and a length of 5, characters 5 to 10 are selected, which is
    // just "label".
    const input = this.htmlInput_
    input?.setSelectionRange(input.value.length - length, input.value.length)
  }

  private remove() {
    // A word's field sits on the declaration itself and is passed on as it is. An argument's name
    // sits on an editor block plugged into it, so the argument is identified by the name of the
    // input that holds the editor, which is the argument's id.
    const block = this.getSourceBlock() as DeclarationBlock | EditorBlock
    if ('removeFieldCallback' in block) return block.removeFieldCallback(this)
    const socket = block.outputConnection.targetConnection?.getParentInput()
    if (socket) block.removeArgumentCallback_(socket.name)
  }
}

export interface DeclarationBlock extends ProcedureBlock, DeclarationMethods {}
type DeclarationMethods = typeof declarationMethods

interface EditorBlock extends Blockly.BlockSvg {
  removeArgumentCallback_(argumentId: string): void
}

const declarationMethods = {
  /** Reads back what has been typed into the parts. */
  readParts_(this: DeclarationBlock): Part[] {
    // Counts arguments only: a word, a text and a boolean give a label, index 0 and index 1.
    // Besides returning the parts, this stores each typed name in `signature.names`.
    let index = 0
    return this.inputList.map((input): Part => {
      const editor = input.connection?.targetBlock()
      if (!editor) return { label: input.fieldRow[0]?.getText() ?? '' }
      this.signature.names[index] = editor.getFieldValue('TEXT')
      return { type: editor.type === 'argument_editor_boolean' ? 'b' : 's', index: index++ }
    })
  },

  addPartAtEnd_(this: DeclarationBlock, text: string) {
    // Closing the open editor first ends the typing before the fields are read.
    Blockly.WidgetDiv.hide()
    Blockly.DropDownDiv.hideWithoutAnimation()
    this.signature.code = `${codeOf(this.readParts_())} ${text}`.trim()
  },

  addArgument_(this: DeclarationBlock, type: 's' | 'b', name: string) {
    // The old parts are read back before the new name is pushed, so the new entry lands behind
    // them in all three lists, matching its placeholder at the end of the code.
    this.addPartAtEnd_(`%${type}`)
    this.signature.names.push(name)
    this.signature.argumentIds.push(Blockly.utils.idGenerator.genUid())
    this.signature.defaults.push('todo')
    this.updateDisplay_()
    this.focusLastEditor_()
  },

  addLabelExternal(this: DeclarationBlock) {
    // Codes are split only at placeholders, so a word added behind "jump" shares one label with
    // it. The word is passed on so that only the new text gets marked.
    const word = Blockly.Msg.PROCEDURES_ADD_LABEL!
    this.addPartAtEnd_(word)
    this.updateDisplay_()
    this.focusLastEditor_(word)
  },

  addBooleanExternal(this: DeclarationBlock) {
    this.addArgument_('b', 'boolean')
  },

  addStringNumberExternal(this: DeclarationBlock) {
    this.addArgument_('s', 'number or text')
  },

  /** @param added what it ends with, and what alone is marked */
  focusLastEditor_(this: DeclarationBlock, added?: string) {
    const input = this.inputList.at(-1)
    const field = input?.connection?.targetBlock()?.getField('TEXT') ?? input?.fieldRow[0]
    // The field is picked now but opened after rendering, when its position is settled; by then
    // the dialog may have been closed.
    Blockly.renderManagement.finishQueuedRenders().then(() => {
      if (this.isDeadOrDying()) return
      field?.showEditor()
      if (added && field instanceof FieldPart) field.markEnd(added.length)
    })
  },

  /** Takes a word, by its field, or an argument, by its id, out again; the last part stays. */
  removeFieldCallback(this: DeclarationBlock, part: Blockly.Field | string) {
    if (this.inputList.length <= 1) return
    const parts = this.readParts_()
    const place = this.inputList.findIndex(input =>
      typeof part === 'string' ? input.name === part : input.fieldRow.includes(part),
    )
    // For an unknown part the place is -1, and `splice(-1, 1)` would take out the last part
    // instead.
    const [removed] = place < 0 ? [] : parts.splice(place, 1)
    // With a word, a text (index 0) and a boolean (index 1), removing the text drops entry 0 from
    // each list. The boolean's part still says 1, which does no harm, since `codeOf` uses only its
    // type.
    if (removed && 'type' in removed)
      for (const list of [this.signature.argumentIds, this.signature.names, this.signature.defaults])
        list.splice(removed.index, 1)
    this.signature.code = codeOf(parts)
    this.updateDisplay_()
  },
}

/** The block in the dialog that makes a block: every word and every argument's name can be typed over. */
const declaration: Behaviour<DeclarationBlock> = {
  ...ProcedureUtils,
  ...declarationMethods,
  init() {
    this.signature = emptySignature()
  },
  mutationToDom() {
    // Reading the parts also refreshes `signature.names`, so it has to come before `distinct`. Two
    // arguments called "boolean" are written as "boolean" and "boolean2", while the names in the
    // block stay as typed.
    const code = codeOf(this.readParts_())
    return writeSignature({ ...this.signature, code, names: distinct(this.signature.names) })
  },
  domToMutation: ProcedureUtils.definitionDomToMutation,
  addLabelField_(text: string) {
    // One input for each word, because `readParts_` turns every input into one part.
    this.appendDummyInput().appendField(new FieldPart(text))
  },
  populateArgument_(type: 's' | 'b', index: number, _held: ConnectionMap, _id: string, input: Blockly.Input) {
    const editor = this.workspace.newBlock(
      type === 'b' ? 'argument_editor_boolean' : 'argument_editor_string_number',
    )
    editor.setShadow(true)
    editor.setFieldValue(this.signature.names[index] ?? '', 'TEXT')
    editor.initSvg()
    editor.queueRender()
    editor.outputConnection.connect(input.connection!)
  },
}

const argumentEditor: Behaviour<EditorBlock> = {
  removeArgumentCallback_(part: string) {
    const parent = this.getParent()
    if (parent && 'removeFieldCallback' in parent)
      (parent as unknown as DeclarationBlock).removeFieldCallback(part)
  },
}

export const declarationBehaviours: Behaviours = {
  procedures_declaration: declaration as Behaviour,
  argument_editor_string_number: argumentEditor as Behaviour,
  argument_editor_boolean: argumentEditor as Behaviour,
}

export const partField = registerField('field_part', () => new FieldPart(''))

Blockly.Css.register(`
.blockPartRemove {
  padding: 6px 12px;
  border: 0;
  border-radius: 6px;
  background: none;
  color: #e5484d;
  font: 500 13px "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
  cursor: pointer;
}
.blockPartRemove:hover {
  background: #fdecec;
}
`)
