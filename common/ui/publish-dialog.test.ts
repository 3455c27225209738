// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { recordMp3 } from '../mp3'
import PublishDialog from './PublishDialog.vue'
import type { PublishOrder } from './publishing'

vi.mock(import('../mp3'), () => ({ recordMp3: vi.fn() }))

const cancelled = vi.fn()
let takes = 0

beforeEach(() => {
  vi.useFakeTimers()
  takes = 0
  cancelled.mockClear()
  vi.mocked(recordMp3).mockImplementation(async () => {
    const take = ++takes
    return { stop: () => new Blob([`take ${take}`]), cancel: cancelled }
  })
})
afterEach(() => {
  vi.useRealTimers()
  document.body.replaceChildren()
})

/** The dialog with three steps, of which the last fails as often as told. */
function open({ failures = 0, again = true, guideFixed = false } = {}) {
  const told: string[] = []
  const orders: PublishOrder[] = []
  const visible = ref(true)
  const step =
    (name: string, fails = () => false) =>
    async (order: PublishOrder) => {
      told.push(name)
      orders.push(order)
      if (fails()) throw new Error(name)
    }
  const app = createApp(() =>
    h(PublishDialog, {
      visible: visible.value,
      'onUpdate:visible': (shown: boolean) => (visible.value = shown),
      form: { name: '船', description: '', operation_guide: '按空格' },
      guideFixed,
      steps: [step('note'), step('work'), step('program', () => failures-- > 0)],
      feedback: {
        warn: text => told.push(text),
        error: text => told.push(text),
        cover: { show: () => {}, hide: () => {} },
        confirm: async ({ msg }) => {
          told.push(msg)
          if (!again) throw undefined
        },
      },
      onPublished: () => told.push('published'),
      onDeclined: () => told.push('declined'),
    }),
  )
  app.mount(document.body.appendChild(document.createElement('div')))
  const press = async (text: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button')]
    buttons.findLast(button => (button.title || button.textContent!.trim()) === text)!.click()
    await vi.advanceTimersByTimeAsync(0)
  }
  return { told, orders, visible, press, app }
}

test('a failed step is tried again from there, and only when the student wants it', async () => {
  const { told, press, visible } = open({ failures: 1 })
  await press('发布')
  expect(told).toEqual(['note', 'work', 'program', '发布失败，是否重试', 'program', 'published'])
  expect(visible.value).toBe(false)
  const refusing = open({ failures: 1, again: false })
  await refusing.press('发布')
  expect(refusing.told.at(-1)).toBe('declined')
})

test('without a name nothing is sent', async () => {
  const { told, press } = open()
  const name = document.querySelector('input')!
  name.value = ' '
  name.dispatchEvent(new Event('input'))
  await press('发布')
  expect(told).toEqual(['作品名不能为空'])
})

test('a recording ends by itself after three minutes, and a second one that is closed leaves it', async () => {
  const { press, orders, app } = open()
  await press('录音')
  await press('开始录音')
  await vi.advanceTimersByTimeAsync(200_000)
  expect(document.body.textContent).toContain('3′00″')
  await press('重录')
  await press('开始录音')
  await vi.advanceTimersByTimeAsync(5000)
  await press('关闭')
  expect(cancelled).toHaveBeenCalledOnce()
  await press('发布')
  expect(await orders[0]!.note!.text()).toBe('take 1')
  await press('重录')
  await press('开始录音')
  app.unmount()
  await nextTick()
  expect(cancelled).toHaveBeenCalledTimes(2)
})
