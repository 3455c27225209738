/*
 * Describes the blocks that steer a script: waits, loops, conditions, stopping and clones. Loops
 * and the two "if" blocks take several lines, so their rows replace the single message that `row`
 * derives from the opcode.
 */
import { condition, dropdown, input, menuOf, options, rowsOf, stack } from './row'

const row = rowsOf('control')
/** Closes a loop: it goes back to the top. */
const arrow = { image: 'repeat.svg', size: 24 } as const
const menu = menuOf('control')

/**
 * Placeholder numbers start again on each line while the arguments run on: in control_repeat the
 * first line takes TIMES, the first "%1" is SUBSTACK and the second the arrow. CONTROL_ELSE takes
 * none, so the "%1" after it is SUBSTACK2. Arguments and lines can only be reordered together.
 */
export const controlRows = [
  row('control_wait', 'stack', input('DURATION', 'math_positive_number', 1)),
  {
    ...row('control_repeat', 'stack', input('TIMES', 'math_whole_number', 10), stack('SUBSTACK'), arrow),
    message: ['CONTROL_REPEAT', '%1', '%1'],
  },
  { ...row('control_forever', 'cap', stack('SUBSTACK'), arrow), message: ['CONTROL_FOREVER', '%1', '%1'] },
  {
    ...row('control_if', 'stack', condition('CONDITION'), stack('SUBSTACK')),
    message: ['CONTROL_IF', '%1'],
  },
  {
    ...row('control_if_else', 'stack', condition('CONDITION'), stack('SUBSTACK'), stack('SUBSTACK2')),
    message: ['CONTROL_IF', '%1', 'CONTROL_ELSE', '%1'],
  },
  row('control_wait_until', 'stack', condition('CONDITION')),
  {
    ...row('control_repeat_until', 'stack', condition('CONDITION'), stack('SUBSTACK'), arrow),
    message: ['CONTROL_REPEAT_UNTIL', '%1', '%1'],
  },
  row(
    'control_stop',
    'cap',
    dropdown('STOP_OPTION', [
      ...options('CONTROL_STOP', 'all', 'this script'),
      { text: 'CONTROL_STOP_OTHER_SCRIPTS_IN_SPRITE', value: 'other scripts in sprite', on: 'sprite' },
      { text: 'CONTROL_STOP_OTHER_SCRIPTS_IN_STAGE', value: 'other scripts in stage', on: 'stage' },
    ]),
  ),
  row('control_start_as_clone', 'hat'),
  row('control_create_clone_of', 'stack', input('CLONE_OPTION', 'control_create_clone_of_menu')),
  row('control_delete_this_clone', 'cap'),

  menu('control_create_clone_of_menu', {
    field: 'CLONE_OPTION',
    kind: 'dropdown',
    options: [{ text: 'CONTROL_CREATECLONEOF_MYSELF', value: '_myself_', on: 'sprite' }],
    list: 'sprites',
  }),
] as const
