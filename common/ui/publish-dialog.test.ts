// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, reactive, ref } from 'vue'
import { recordMp3 } from '../mp3'
import PublishDialog from './PublishDialog.vue'
import type { PublishOrder } from './publishing'

// Vitest lifts this above the imports, so the dialog loads with the stub in place of the real
// recorder.
vi.mock(import('../mp3'), () => ({ recordMp3: vi.fn() }))

const cancelled = vi.fn()
let takes = 0

beforeEach(() => {
  vi.useFakeTimers()
  takes = 0
  cancelled.mockClear()
  vi.mocked(recordMp3).mockImplementation(async () => {
    // Each recording keeps its own number, so the text of a blob tells which take it came from
    // even after later ones have begun.
    const take = ++takes
    return { stop: () => new Blob([`take ${take}`]), cancel: cancelled }
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  // The tests share one document. A dialog left behind would be found first by
  // `querySelector('input')`.
  document.body.replaceChildren()
})

/** The dialog with three steps, of which the last fails as often as told. */
function open({ failures = 0, again = true, guideFixed = false } = {}) {
  // Steps, messages and the final event all write into this one list, so a test can check their
  // order against each other.
  const told: string[] = []
  const orders: PublishOrder[] = []
  const visible = ref(true)
  const form = reactive({ name: '船', description: '', operation_guide: '按空格' })
  const step =
    (name: string, fails = () => false) =>
    async (order: PublishOrder) => {
      told.push(name)
      orders.push(order)
      if (fails()) throw new Error(name)
    }
  // Plays the parent: it reads `visible` and every field of `form` while rendering, so changing
  // either in a test reaches the dialog as new props.
  const app = createApp(() =>
    h(PublishDialog, {
      visible: visible.value,
      'onUpdate:visible': (shown: boolean) => (visible.value = shown),
      form: { ...form },
      guideFixed,
      steps: [step('note'), step('work'), step('program', () => failures-- > 0)],
      feedback: {
        warn: text => told.push(text),
        error: text => told.push(text),
        cover: { show: () => {}, hide: () => {} },
        // The question is noted before the refusal, so a refused attempt leaves it as the last
        // entry.
        confirm: async ({ msg }) => {
          told.push(msg)
          if (!again) throw undefined
        },
      },
      onPublished: () => told.push('published'),
    }),
  )
  app.mount(document.body.appendChild(document.createElement('div')))
  const press = async (text: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button')]
    // Of several buttons with the same label the last in the document is pressed. A label that is
    // missing throws here and fails the test.
    buttons.findLast(button => (button.title || button.textContent!.trim()) === text)!.click()
    await vi.advanceTimersByTimeAsync(0)
  }
  return { told, orders, visible, form, press, app }
}

/** The texts that it shows; a given one is typed first. */
async function texts(typed?: string) {
  const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea')]
  if (typed !== undefined) {
    // Field 1 is the description, between the name and the guide. Setting the value alone tells
    // Vue nothing; the event does.
    fields[1]!.value = typed
    fields[1]!.dispatchEvent(new Event('input'))
  }
  await nextTick()
  return fields.map(({ value }) => value)
}

test('a failed step is tried again from there, and only when the student wants it', async () => {
  const { told, press, visible } = open({ failures: 1 })
  await press('发布')
  // The steps before the failed one are not run again: "note" and "work" stand here once,
  // "program" twice.
  expect(told).toEqual(['note', 'work', 'program', '发布失败，是否重试', 'program', 'published'])
  expect(visible.value).toBe(false)
})

test('after a refusal texts and recording are there for the next try, and a publication takes the recording', async () => {
  const { told, orders, press, visible } = open({ failures: 1, again: false })
  await press('录音')
  await press('开始录音')
  await press('完成录音')
  await texts('它会飞')
  await press('发布')
  expect([told.at(-1), visible.value]).toEqual(['发布失败，是否重试', true])
  await press('关闭')
  visible.value = true
  await nextTick()
  await press('发布')
  expect([told.at(-1), visible.value]).toEqual(['published', false])
  // The order of the second attempt still has the text typed and the note recorded before the
  // dialog was closed.
  expect(orders.at(-1)).toMatchObject({ description: '它会飞', note: expect.any(Blob) })
  visible.value = true
  await nextTick()
  expect(document.body.textContent).not.toContain('重录')
})

test('what the student has not changed follows the work', async () => {
  const { form } = open()
  await texts('它会飞')
  Object.assign(form, { name: '大船', description: '它会游' })
  await nextTick()
  // Only the description was typed in, so it stays, while the new name comes through.
  expect(await texts()).toEqual(['大船', '它会飞', '按空格'])
})

test('without a name nothing is sent', async () => {
  const { told, press } = open()
  const name = document.querySelector('input')!
  // A lone space has to count as no name. The warning is then the only entry, so no step has run.
  name.value = ' '
  name.dispatchEvent(new Event('input'))
  await press('发布')
  expect(told).toEqual(['作品名不能为空'])
})

test('a new recording hears nothing of the old one', async () => {
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(() => {})
  // The promise never settles, so playback is still starting when the new recording replaces the
  // old one.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockReturnValue(new Promise(() => {}))
  // jsdom makes no object URLs, and playing a blob needs one.
  vi.stubGlobal('URL', { createObjectURL: () => 'blob:', revokeObjectURL: () => {} })
  const { press } = open()
  await press('录音')
  await press('开始录音')
  await press('完成录音')
  await press('播放')
  await press('重录')
  expect(pause).toHaveBeenCalledOnce()
  expect(document.querySelector('[title="播放"]')).not.toBeNull()
})

test('a recording ends by itself after three minutes, and a second one that is closed leaves it', async () => {
  const { press, orders, app } = open()
  await press('录音')
  await press('开始录音')
  // 200 seconds go past the limit without anyone pressing stop, yet the length shown stays at 180.
  await vi.advanceTimersByTimeAsync(200_000)
  expect(document.body.textContent).toContain('3′00″')
  await press('重录')
  await press('开始录音')
  await vi.advanceTimersByTimeAsync(5000)
  await press('关闭')
  // Closing after five seconds throws away the second take alone; the order below must still carry
  // the first.
  expect(cancelled).toHaveBeenCalledOnce()
  await press('发布')
  expect(await orders[0]!.note!.text()).toBe('take 1')
  await press('重录')
  await press('开始录音')
  // Unmounting in the middle of a recording has to cancel it as well, which makes the second call.
  app.unmount()
  await nextTick()
  expect(cancelled).toHaveBeenCalledTimes(2)
})
