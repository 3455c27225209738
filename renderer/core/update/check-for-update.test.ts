// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $Ajax } from '../api/ajax'
import { $EventBus } from '../event-bus'
import { $msgBox } from '../feedback/msg-box'
import { useRootStore } from '../stores/root'
import { followUpdate } from './check-for-update'

// The check returns before it asks the service unless this is the desktop client, so the flag is
// forced on and the rest of the platform module stays real.
vi.mock(import('../platform'), async original => ({ ...(await original()), isDesktopClient: true }))

/** It is missing in browsers that the pages still run in. */
Reflect.deleteProperty(AbortSignal, 'any')

test('a check that fails after the login has ended leaves the next one to the next login', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  vi.stubGlobal('tavomiDesktop', { facts: { os: 'linux' }, on: () => () => {}, send() {} })
  followUpdate()
  const root = useRootStore()
  root.token = 'a'
  // The login ends before the failure arrives, so the question about a retry finds the stay
  // already over and opens no box.
  const check = vi.spyOn($Ajax, 'CheckUpgrade').mockImplementation(async () => {
    // Another request has been refused meanwhile, and the login page has come.
    $EventBus.emit('pageShown', { login: true })
    throw { status: 500, data: {} }
  })
  $EventBus.emit('lessonAsked')
  await vi.advanceTimersByTimeAsync(0)
  // No timer is left: both the watch that limits the service's answer and the one beside the retry
  // question have been ended.
  expect([$msgBox.view.value.visible, vi.getTimerCount()]).toEqual([false, 0])

  $EventBus.emit('pageShown', { login: false })
  check.mockRejectedValue({ status: 500, data: {} })
  // This reaches the service a second time only because the first check has cleared
  // checkUpdateFlag; with the flag still set it would return at once.
  $EventBus.emit('lessonAsked')
  await vi.advanceTimersByTimeAsync(0)
  expect([check.mock.calls.length, $msgBox.view.value.visible]).toEqual([2, true])
  // The box goes with the student.
  $EventBus.emit('pageShown', { login: true })
  await vi.advanceTimersByTimeAsync(0)
  // Leaving aborts the box's signal and clears the flag again, so the next login can check anew.
  expect([$msgBox.view.value.visible, root.checkUpdateFlag]).toEqual([false, false])
})
