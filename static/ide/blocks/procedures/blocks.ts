/*
 * Gives the hat of a custom block, the signature inside it and the blocks that call it their
 * behaviour. A signature travels as a mutation element: `domToMutation` reads it into the block
 * and `mutationToDom` writes it out. Signature and call share `ProcedureUtils`, but fill an
 * argument's input in their own ways and write out different attributes.
 */
import type { Behaviour, Behaviours } from '../behaviours'
import { constants } from '../constants'
import { PROCEDURE_DEF_CONTEXTMENU } from '../context-menus'
import { deleteDefinition } from './deletion'
import type { Signature } from './signature'
import { type ProcedureBlock, ProcedureUtils } from './words-and-arguments'

/**
 * A function and not a constant, so that each block gets arrays of its own; the declaration block
 * pushes into them and splices them in place.
 */
export const emptySignature = (): Signature => ({
  code: '',
  argumentIds: [],
  names: [],
  defaults: [],
  warp: false,
})

function start(block: ProcedureBlock) {
  block.signature = emptySignature()
  block.generateShadows_ = false
}

const definition: Behaviour = {
  init() {
    // Nothing else may be dropped on the signature.
    this.getInput('custom_block')!.setCheck('Signature')
    // The Delete key, the menu and the delete button all come here.
    this.checkAndDelete = () => deleteDefinition(this)
    this.customContextMenu = PROCEDURE_DEF_CONTEXTMENU
  },
}

/** The signature inside the hat: its arguments are reporters to take along into the script. */
const prototype: Behaviour<ProcedureBlock> = {
  ...ProcedureUtils,
  init() {
    start(this)
    this.setOutput(true, 'Signature')
    this.setOutputShape(constants.OUTPUT_SHAPE_SQUARE)
  },
  mutationToDom: ProcedureUtils.definitionMutationToDom,
  domToMutation: ProcedureUtils.definitionDomToMutation,
  // The name is found by position, so `names` must keep the order of the placeholders in the code.
  // Without a name at that index the reporter's text is empty.
  populateArgument_(type, index, _held, _id, input) {
    const opcode = type === 'b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number'
    const shadow = document.createElement('shadow')
    shadow.setAttribute('type', opcode)
    const field = document.createElement('field')
    field.setAttribute('name', 'VALUE')
    field.textContent = this.signature.names[index] ?? ''
    shadow.append(field)
    input.connection!.setShadowDom(shadow)
  },
}

const call: Behaviour<ProcedureBlock> = {
  ...ProcedureUtils,
  init() {
    start(this)
  },
  mutationToDom() {
    // A use is matched to its definition by its code, so argument names and defaults are left out
    // here.
    const mutation = this.definitionMutationToDom()
    mutation.removeAttribute('argumentnames')
    mutation.removeAttribute('argumentdefaults')
    if (this.generateShadows_) mutation.setAttribute('generateshadows', 'true')
    return mutation
  },
  domToMutation(mutation) {
    // `changeUse` sets this attribute on its copy of the mutation and clears the flag afterwards,
    // so that it holds for that one change.
    this.generateShadows_ = mutation.getAttribute('generateshadows') === 'true'
    this.definitionDomToMutation(mutation)
  },
  populateArgument_: ProcedureUtils.populateArgumentOnCaller_,
}

export const procedureBehaviours: Behaviours = {
  procedures_definition: definition,
  procedures_prototype: prototype as Behaviour,
  procedures_call: call as Behaviour,
}
