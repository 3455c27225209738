/*
 * Holds scripts as stored blocks, keyed by id. Parent, next and the inputs name other entries by
 * their key, so renaming or removing an entry means changing those places too. One script defines
 * a custom block, another calls it, and a single operator_not with an empty hole stands alone.
 */
import type { StoredBlock } from '#ide/vm/file/document'

/**
 * A block without a parent is at the top level; what is given in more wins over these defaults.
 */
const block = (opcode: string, parent: string | null, more: Partial<StoredBlock> = {}): StoredBlock => ({
  ...{ opcode, parent, next: null, inputs: {}, fields: {}, topLevel: !parent, shadow: false },
  ...more,
})
const call = {
  tagName: 'mutation',
  children: [],
  proccode: '跳 %s',
  warp: 'false',
  argumentids: '["height"]',
}
/**
 * Definition and call share proccode and argumentids, and the id height is also the key of the
 * input in both. The definition alone adds names and defaults.
 */
const mutation = { ...call, argumentnames: '["高度"]', argumentdefaults: '[""]' }

/** Nested values, empty holes, a custom block and loops: what a hand can go wrong with. */
export const scriptsToPull: Record<string, StoredBlock> = {
  define: block('procedures_definition', null, {
    ...{ x: 60, y: 420, next: 'say', inputs: { custom_block: [1, 'jump'] } },
  }),
  jump: block('procedures_prototype', 'define', {
    ...{ shadow: true, inputs: { height: [1, 'height'] }, mutation },
  }),
  height: block('argument_reporter_string_number', 'jump', { shadow: true, fields: { VALUE: ['高度'] } }),
  say: block('looks_say', 'define', { next: 'if', inputs: { MESSAGE: [3, 'sum', [10, '你好']] } }),
  sum: block('operator_add', 'say', { inputs: { NUM1: [3, 'product', [4, '']], NUM2: [1, [4, '4']] } }),
  product: block('operator_multiply', 'sum', { inputs: { NUM1: [1, [4, '2']], NUM2: [1, [4, '3']] } }),
  if: block('control_if', 'say', { next: 'stop', inputs: { CONDITION: [2, 'or'], SUBSTACK: [2, 'show'] } }),
  or: block('operator_or', 'if'),
  show: block('looks_show', 'if'),
  stop: block('control_stop', 'if', {
    ...{ fields: { STOP_OPTION: ['this script'] } },
    mutation: { tagName: 'mutation', children: [], hasnext: 'false' },
  }),
  call: block('procedures_call', null, {
    ...{ x: 340, y: 420, next: 'wait', inputs: { height: [1, [10, '5']] }, mutation: call },
  }),
  wait: block('control_wait', 'call', { inputs: { DURATION: [1, [5, '1']] } }),
  not: block('operator_not', null, { x: 340, y: 560 }),
}
