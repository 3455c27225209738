/*
 * Runs followVm on a bare emitter and a single reducer, to show that loading part of a project
 * keeps the deletion that can be undone, and loading a whole one clears it.
 */
import { expect, test } from 'vitest'
import { Emitter } from '#common/emitter'
import { restoreDeletion } from '../store/restore-deletion'
import type { IdeSession } from './session'
import { followVm } from './vm-events'

test('a deleted sprite can be brought back until another project opens', () => {
  const vm = Object.assign(new Emitter(), { setWebsocketHost() {} })
  let state = restoreDeletion({ restoreFun: () => {}, deletedItem: 'Sprite' }, { type: 'start' })
  // Reduces into `state` at once, so it can be checked right after each emit.
  const store = { dispatch: (action: { type: string }) => (state = restoreDeletion(state, action)) }
  followVm({ vm, store, endpoints: { webSocket: '' } } as unknown as IdeSession)
  vm.emit('PROJECT_LOAD_Finished', { wholeProject: false })
  expect(state.restoreFun).toBeTruthy()
  vm.emit('PROJECT_LOAD_Finished', { wholeProject: true })
  expect(state).toEqual({ restoreFun: null, deletedItem: '' })
})
