import { expect, test } from 'vitest'
import type { FieldArg } from '#common/blocks/row'
import { blockRow, type Opcode } from '#common/blocks/table'
import { Messages } from './messages'
import { menuEntries, type ProjectMenus } from './project-menus'

new Messages()

const sprite: ProjectMenus = {
  isStage: () => false,
  sounds: () => [],
  costumes: () => ['小猫'],
  backdrops: () => ['海边'],
  sprites: () => ['小狗'],
}
/**
 * Spreading replaces only the lists named here, so `emptyStage` still has a costume and no sounds.
 */
const alone = { ...sprite, sprites: () => [] }
const stage = { ...sprite, isStage: () => true }
const emptyStage = { ...stage, sprites: () => [], backdrops: () => [] }

// Order counts: backdrops come before their commands, but `_mouse_` and `_random_` before sprites.
// With `emptyStage`, `looks_backdrops` loses its commands too, leaving one blank entry.
test.each<[Opcode, ProjectMenus | undefined, string[]]>([
  ['sound_sounds_menu', sprite, ['']],
  ['sound_sounds_menu', undefined, ['0', '1', '2', '3', '4', '5', '6', '7', '8', '9']],
  ['looks_costume', sprite, ['小猫']],
  ['looks_backdrops', sprite, ['海边', 'next backdrop', 'previous backdrop', 'random backdrop']],
  ['looks_backdrops', emptyStage, ['']],
  ['event_whenbackdropswitchesto', sprite, ['海边']],
  ['motion_goto_menu', alone, ['_mouse_', '_random_']],
  ['motion_goto_menu', stage, ['_mouse_', '_random_', '小狗']],
  ['control_create_clone_of_menu', sprite, ['_myself_', '小狗']],
  ['control_create_clone_of_menu', stage, ['小狗']],
  ['control_create_clone_of_menu', emptyStage, ['']],
  ['control_stop', stage, ['all', 'this script', 'other scripts in stage']],
])('%s offers what the project has (%#)', (opcode, project, values) => {
  // Only the first argument of the row is read, and only values are compared, not the shown texts.
  expect(menuEntries(blockRow(opcode).args[0] as FieldArg, project).map(([, value]) => value)).toEqual(values)
})
