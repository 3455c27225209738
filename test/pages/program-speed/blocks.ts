/*
 * Lets speed tests write block scripts as nested calls and run them without an editor. The small
 * helpers wrap opcodes and arguments into `Block` values; `put` makes XML of a list of them, gives
 * it to a target and answers an id, and `runToEnd` starts a thread from that id. A custom block's
 * definition is put as a script of its own, beside the script that calls it.
 */
import type { DrawableTarget } from '#ide/vm/drawable-target'
import type { Runtime } from '#ide/vm/runtime'
import { type Argument, type Block, field, list, script, variable } from '#ide/vm/test-kit/script'

/** Blocks as the palette gives them: what is typed into a comparison is a text. */
export const call = (opcode: string, args: Record<string, Argument> = {}): Block => [opcode, args]
export const read = (id: string) => call('data_variable', { VARIABLE: variable(id) })
export const set = (id: string, VALUE: Argument) =>
  call('data_setvariableto', { VARIABLE: variable(id), VALUE })
export const change = (id: string, VALUE: Argument) =>
  call('data_changevariableby', { VARIABLE: variable(id), VALUE })
export const calculate = (NUM1: Argument, operator: string, NUM2: Argument) =>
  call('operator_arith', { NUM1, OPERATOR: field(operator), NUM2 })
export const is = (OPERAND1: Argument, operator: string, OPERAND2: Argument) =>
  call('operator_compare', { OPERAND1, OPERATOR: field(operator), OPERAND2 })

/**
 * The opcode depends on the third argument: an empty list still makes an if-else block, only
 * leaving it out makes a plain one.
 */
export const when = (CONDITION: Argument, SUBSTACK: Block[], otherwise?: Block[]) =>
  otherwise
    ? call('control_if_else', { CONDITION, SUBSTACK, SUBSTACK2: otherwise })
    : call('control_if', { CONDITION, SUBSTACK })
export const repeat = (TIMES: Argument, ...SUBSTACK: Block[]) => call('control_repeat', { TIMES, SUBSTACK })
export const until = (CONDITION: Argument, ...SUBSTACK: Block[]) =>
  call('control_repeat_until', { CONDITION, SUBSTACK })
export const forever = (...SUBSTACK: Block[]) => call('control_forever', { SUBSTACK })

export const item = (id: string, INDEX: Argument) => call('data_itemoflist', { LIST: list(id), INDEX })
export const lengthOf = (id: string) => call('data_lengthoflist', { LIST: list(id) })
export const add = (id: string, ITEM: Argument) => call('data_addtolist', { LIST: list(id), ITEM })
export const replace = (id: string, INDEX: Argument, ITEM: Argument) =>
  call('data_replaceitemoflist', { LIST: list(id), INDEX, ITEM })
export const empty = (id: string) => call('data_deletealloflist', { LIST: list(id) })

/** A custom block that runs without screen refresh. */
export function custom(procCode: string, ...names: string[]) {
  // A bare quote would end the XML attribute, so `["a","b"]` is written with `&quot;`. The same
  // text serves as ids and as names, which is why `call` can key its inputs by name.
  const text = JSON.stringify(names).replaceAll('"', '&quot;')
  const mutation = `<mutation proccode="${procCode}" argumentids="${text}" argumentnames="${text}" warp="true"/>`
  return {
    define: (...body: Block[]): Block[] => [
      call('procedures_definition', { custom_block: ['procedures_prototype', {}, mutation] }),
      ...body,
    ],
    // Values match names by position: with the names `a` and `b`, `call(1, 2)` gives the inputs `{
    // a: 1, b: 2 }`. Leaving a value out puts `undefined` there.
    call: (...values: Argument[]): Block => [
      'procedures_call',
      Object.fromEntries(names.map((name, index) => [name, values[index]!])),
      mutation,
    ],
  }
}
export const parameter = (name: string) => call('argument_reporter_string_number', { VALUE: field(name) })

/** Answers the script's first block. */
export function put(target: DrawableTarget, blocks: Block[]): string {
  const xml = script(blocks)
  // The first id in the XML belongs to the outermost block that comes first.
  const blockId = /id="([^"]+)"/.exec(xml)![1]!
  target.blocks.blocklyListen({ type: 'create', blockId, xml }, target.runtime)
  return blockId
}

/** Runs a script to its end, as fast as its steps can follow each other. */
export function runToEnd(runtime: Runtime, top: string, target: DrawableTarget): void {
  runtime._pushThread(top, target)
  // Never returns for a script that does not end, such as one with `forever`.
  while (runtime.isRunningScripts()) runtime._step()
}
