// @vitest-environment jsdom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { $Ajax } from '../api/ajax'
import { useRootStore } from '../stores/root'
import AskForName from './AskForName.vue'

test('a name takes back nothing that another device has changed while the box stood there', async () => {
  const place = document.createElement('div')
  const app = createApp(AskForName, { visible: true }).use(createPinia())
  const profile = vi.spyOn($Ajax, 'GetProfile')
  // Answers one request only, the load below, so the store holds the first nickname before the
  // form is mounted.
  profile.mockResolvedValueOnce({ user: { id: 7, nickname: '小米' } } as never)
  await useRootStore().loadProfile()
  // Later requests get the changed nickname, which the store does not know until the save asks for
  // the profile again.
  profile.mockResolvedValue({ user: { id: 7, nickname: '大米' } } as never)
  const save = vi.spyOn($Ajax, 'UpdateUserInfo').mockResolvedValue({} as never)
  app.mount(place)
  const input = place.querySelector('input')!
  input.value = '王小米'
  input.dispatchEvent(new Event('input'))
  place.querySelector('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce())
  // The typed name must go out with the fresh nickname; a record built from the first load would
  // fail here.
  expect(save.mock.lastCall![0]).toMatchObject({ user: { name: '王小米', nickname: '大米' } })
  app.unmount()
})
