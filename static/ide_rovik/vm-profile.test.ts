/*
 * Checks that a project with a pen block loads under the robot profile: the block stays in the
 * editing target, although the pen extension is not loaded.
 */
import { expect, test } from 'vitest'
import { emptyMachine, storedProject, storedTarget } from '#ide/vm/test-kit/stored-project'
import { robotProfile } from './vm-profile'

test('a project with blocks of another editor opens, and keeps them', async () => {
  const { vm } = emptyMachine(robotProfile)
  const blocks = { a: { opcode: 'pen_clear', topLevel: true } }
  await vm.loadProject(storedProject(storedTarget('cat', { blocks })))
  expect(vm.editingTarget!.blocks.getBlock('a')).toMatchObject({ opcode: 'pen_clear' })
  expect(vm.extensionManager.isExtensionLoaded('pen')).toBe(false)
})
