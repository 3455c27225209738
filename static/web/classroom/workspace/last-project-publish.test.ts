// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { computed, createApp, h, nextTick, provide, ref, watch } from 'vue'
import { recordMp3 } from '#common/mp3'
import { layerIsHeld } from '../../class-window/layers/held'
import { $Ajax } from '../../shell/server-api'
import { $msgBox } from '../../shell/services/message-box'
import { useSettingStore } from '../../shell/stores/setting'
import { openClassPage } from '../class-owners'
import LastProjectPublish from './LastProjectPublish.vue'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock(import('#common/mp3'), () => ({ recordMp3: vi.fn() }))

test('what is written about a work waits while something else has the child’s attention', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  const { people, steering, work } = openClassPage('scratch')
  const held = ref(false)
  const setup = () => {
    provide(
      layerIsHeld,
      computed(() => held.value),
    )
    return () => h(LastProjectPublish, { last: { project: { id: 1, name: '船' } } })
  }
  const app = createApp({ setup }).use(pinia)
  app.mount(document.body.appendChild(document.createElement('div')))
  const button = () => document.querySelector<HTMLElement>('button[title="发布作品"]')
  const introduction = () => document.querySelector<HTMLTextAreaElement>('[role=dialog] textarea')
  const put = async (isAway: boolean) => {
    held.value = steering.atTable = isAway
    await vi.waitFor(() => expect([button() === null, introduction() === null]).toEqual([isAway, isAway]))
  }

  button()!.click()
  await nextTick()
  introduction()!.value = '它会飞'
  introduction()!.dispatchEvent(new Event('input'))
  await put(true)
  // So the class's end leaves the card there.
  expect(work.isPublishing).toBe(true)
  await put(false)
  expect(introduction()!.value).toBe('它会飞')
  document.querySelector<HTMLElement>('[role=dialog] [title="关闭"]')!.click()
  await nextTick()
  expect(work.isPublishing).toBe(false)

  // Nor does the card go before the stars of its work have flown.
  vi.spyOn($Ajax, 'SetOpenProject').mockResolvedValue({} as never)
  vi.spyOn(people.stars, 'book').mockResolvedValue({} as never)
  button()!.click()
  await nextTick()
  const stays: boolean[] = []
  watch(
    () => work.isPublishing,
    is => stays.push(is),
  )
  document.querySelector<HTMLElement>('[role=dialog] .send')!.click()
  await vi.waitFor(() => expect(document.querySelector('[role=status]')?.textContent).toContain('发布成功'))
  expect(stays).toEqual([])
  app.unmount()
})

test('a note for a published work comes from the microphone that was found to work', async () => {
  vi.useFakeTimers()
  const pinia = createPinia()
  setActivePinia(pinia)
  openClassPage('scratch')
  useSettingStore().globalSetting.chooseAudioDeviceInfo = { deviceId: 'second' }
  vi.mocked(recordMp3).mockResolvedValue({ stop: () => new Blob(), cancel() {} })
  const app = createApp(LastProjectPublish, { last: { project: { id: 1, name: '船' } } }).use(pinia)
  app.mount(document.body.appendChild(document.createElement('div')))
  const press = async (text: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button')]
    buttons.findLast(button => (button.title || button.textContent!.trim()) === text)!.click()
    await vi.advanceTimersByTimeAsync(0)
  }
  await press('发布作品')
  await press('录音')
  const lengths: string[] = []
  for (const seconds of [45, 60, 65]) {
    await press('开始录音')
    await vi.advanceTimersByTimeAsync(seconds * 1000 + 300)
    await press('完成录音')
    lengths.push(document.querySelector('[title="播放"]')!.textContent!)
    await press('重录')
  }
  expect(lengths).toEqual(['45″', '60″', '1′05″'])
  expect(vi.mocked(recordMp3).mock.calls[0]![0]).toMatchObject({ chosen: 'second' })
  app.unmount()
  vi.useRealTimers()
})

test('stars that could not be booked come with the next press, which publishes nothing again', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  const { people, work } = openClassPage('scratch')
  const publish = vi
    .spyOn($Ajax, 'SetOpenProject')
    .mockReset()
    .mockResolvedValue({} as never)
  const book = vi
    .spyOn(people.stars, 'book')
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue({} as never)
  vi.spyOn($msgBox, 'confirm').mockRejectedValueOnce(undefined)
  const last = { project: { id: 1, name: '船' }, has_issued: false }
  work.publishable = last
  const app = createApp(LastProjectPublish, { last }).use(pinia)
  app.mount(document.body.appendChild(document.createElement('div')))
  document.querySelector<HTMLElement>('button[title="发布作品"]')!.click()
  await nextTick()
  const send = () => document.querySelector<HTMLElement>('[role=dialog] .send')!.click()
  send()
  await vi.waitFor(() => expect($msgBox.confirm).toHaveBeenCalledOnce())
  await nextTick()
  // The service knows the work as published when the next film ends: the offer stays for its stars alone.
  vi.spyOn($Ajax, 'GetLastSubmit').mockResolvedValue({ data: { ...last, has_issued: true } } as never)
  await work.workspace.videoEnded!()
  expect(work.publishable).toMatchObject({ project: last.project })
  send()
  await vi.waitFor(() => expect(document.querySelector('[role=status]')?.textContent).toContain('发布成功'))
  expect([publish.mock.calls.length, book.mock.calls.length]).toEqual([1, 2])
  await work.workspace.videoEnded!()
  expect(work.publishable).toBeNull()
  app.unmount()
})
