/*
 * Opens files in a real, empty machine and compares three things after each: the name in the
 * runtime, the name the listener heard, and whether there are unsaved edits.
 */
import { expect, test, vi } from 'vitest'
import { emptyMachine, storedProject } from '#ide/vm/test-kit/stored-project'
import { followEdits } from '../session/unsaved-edits'
import { namedAfterFile } from './named-after-file'

/**
 * JSON.stringify drops an undefined name, so project() gives a file without one.
 */
const project = (name?: string) => JSON.stringify({ ...storedProject(), name })

test('a project from elsewhere has the name of its file, and one that cannot be opened changes none', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const { vm } = emptyMachine()
  const edits = followEdits(vm)
  let shown = ''
  vm.setProjectNameChangeLisener(name => (shown = name))
  const open = (name: string, content: string) =>
    namedAfterFile(vm, new File([content], name), bytes => vm.loadProject(bytes)).catch(() => '打不开')
  const state = () => [vm.runtime.getProjectName(), shown, edits.now().unsaved]

  await open('打砖块.TVMO', project('我的打砖块'))
  expect(state()).toEqual(['我的打砖块', '我的打砖块', false])
  // Only the last ending goes; the dot in 2.0 stays.
  await open('赛车 2.0.sb3', project())
  expect(state()).toEqual(['赛车 2.0', '赛车 2.0', false])
  // Renaming counts as an edit, and the failed opening below must leave both name and edit in
  // place.
  vm.runtime.setProjectName('新赛车')
  expect(await open('坏的.sb3', 'no project')).toBe('打不开')
  expect(state()).toEqual(['新赛车', '新赛车', true])
})
