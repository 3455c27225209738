/*
 * Checks that addHeld() also waits for a picture that a listener adds to pendingPictures only
 * while 'PROJECT_WILL_BE_READ' is being emitted.
 */
import { expect, test } from 'vitest'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { followEdits } from './unsaved-edits'

test('a drawing on the open board is in the project before another one takes its place', async () => {
  const vm = new VirtualMachine()
  let isStored = false
  vm.on('PROJECT_WILL_BE_READ', () => {
    const picture = new Promise<void>(done => setTimeout(done, 10)).then(() => {
      isStored = true
      vm.pendingPictures.delete(picture)
    })
    vm.pendingPictures.add(picture)
  })
  await followEdits(vm).addHeld()
  expect(isStored).toBe(true)
})
