// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $Ajax } from '../../core/api/ajax'
import { $msgBox } from '../../core/feedback/msg-box'
import { useRootStore } from '../../core/stores/root'
import { showChangePassword } from './password-reminder'

// Without a desktop client the reminder returns before it asks or saves anything; the rest of the
// module stays real.
vi.mock(import('../../core/platform'), async original => ({ ...(await original()), isDesktopClient: true }))
vi.mock('../../core/router/router', () => ({ router: {} }))

test('the reminder counts down, and keeps what was changed on another device', async () => {
  setActivePinia(createPinia())
  const root = useRootStore()
  root.setToken('first')
  const known = { id: 1, nickname: '小米', update_default_passwd: 2 }
  // Answers the first load alone, so the store holds the old nickname when the reminder starts.
  const profile = vi.spyOn($Ajax, 'GetProfile').mockResolvedValueOnce({ user: known } as never)
  await root.loadProfile()
  // Never settles, like a dialog left open: the count must be saved without waiting for the
  // student.
  vi.spyOn($msgBox, 'alert').mockReturnValue(new Promise(() => {}))
  const save = vi.spyOn($Ajax, 'UpdateUserInfo').mockResolvedValue({} as never)
  profile.mockResolvedValue({ user: { ...known, nickname: '大米' } } as never)
  showChangePassword()
  // One less than the 2 of before, beside the nickname of the second answer.
  const user = expect.objectContaining({ nickname: '大米', update_default_passwd: 1 })
  await vi.waitFor(() => expect(save).toHaveBeenCalledWith({ user }))
})
