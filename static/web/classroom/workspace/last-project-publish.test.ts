// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { recordMp3 } from '#common/mp3'
import { useSettingStore } from '../../shell/stores/setting'
import { openClassPage } from '../class-owners'
import LastProjectPublish from './LastProjectPublish.vue'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock(import('#common/mp3'), () => ({ recordMp3: vi.fn() }))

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
