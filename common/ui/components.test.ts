// @vitest-environment jsdom

import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, h, nextTick, ref, type VNode } from 'vue'
import { useEnterKey } from './enter-key'
import OutsidePage from './OutsidePage.vue'
import QButton from './QButton.vue'
import QCheckbox from './QCheckbox.vue'
import QCheckboxGroup from './QCheckboxGroup.vue'
import QDialog from './QDialog.vue'
import RealNameCard from './RealNameCard.vue'
import type { AllState } from './selection'
import VInputBox from './VInputBox.vue'

/**
 * To be called while a test runs, since it hangs the unmounting on that test's end. The root has
 * to be in the document, or nothing in it could take the focus.
 */
function mount(render: () => unknown): HTMLElement {
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp({ render })
  app.mount(root)
  onTestFinished(() => app.unmount())
  return root
}

const choice = (text: string, type?: 'red') => h(QButton, { type }, () => text)

test('a checkbox group reports its members in their order, and follows the all-state', async () => {
  const value = ref<unknown[]>(['c'])
  const state = ref<AllState | false>(false)
  const root = mount(() =>
    h(
      QCheckboxGroup,
      {
        value: value.value,
        isIndeterminate: state.value,
        // Both reports are written to the refs and come back as props, as `v-model` would do it.
        onInput: (keys: unknown[]) => (value.value = keys),
        'onUpdate:isIndeterminate': (next: AllState) => (state.value = next),
      },
      () => [h('progress'), ...['a', 'b', 'c'].map(keyValue => h(QCheckbox, { keyValue }))],
    ),
  )
  const outcome = async () => {
    // A report changes the parent, and its new props may make the group report again, so one tick
    // can be too few.
    for (let turn = 0; turn < 4; turn++) await nextTick()
    return [value.value.join(''), state.value]
  }
  // Presses "a" while "c" is chosen: "ac" is the order of the members, not that of the presses.
  // The state is 2 for some, 1 for all and 0 for none; set from outside, 1 and 0 choose all or
  // none.
  root.querySelector('input')!.click()
  expect(await outcome()).toEqual(['ac', 2])
  state.value = 1
  expect(await outcome()).toEqual(['abc', 1])
  state.value = 0
  expect(await outcome()).toEqual(['', 0])
})

test('the dialog opened last lies on top, and its content is made anew at each opening', async () => {
  const open = ref([false, false])
  let made = 0
  // Counts its renderings. It depends on nothing that changes, so it renders once for each time it
  // is mounted.
  const content = { setup: () => () => h('b', ++made) }
  const root = mount(() => open.value.map(visible => h(QDialog, { visible }, () => h(content))))
  const levels = () =>
    [...root.querySelectorAll<HTMLElement>('.layer')].map(layer => Number(layer.style.zIndex))
  // Closed dialogs have their layer too, and at first lie in the order in which they were made.
  const [first, second] = levels()
  expect(second).toBe(first! + 1)
  for (const visible of [true, false, true]) {
    open.value = [visible, false]
    await nextTick()
  }
  expect(levels()[0]).toBeGreaterThan(levels()[1]!)
  // Two openings of the first dialog make two; the second dialog, never opened, has made no
  // content.
  expect(made).toBe(2)
})

test('a text box that goes with the focus in it leaves no error behind', async () => {
  const shown = ref(true)
  const app = createApp({ render: () => shown.value && h(VInputBox, { value: '', validator: {} }) })
  const failed = vi.fn()
  // Has to be set before mounting, which is why this test doesn't use `mount`. Vue hands errors of
  // event handlers to it.
  app.config.errorHandler = failed
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const box = root.querySelector('input')!
  shown.value = false
  await nextTick()
  // Vue leaves the listeners on an element that it takes out, so this late blur still reaches the
  // box's handler.
  box.dispatchEvent(new Event('blur'))
  // Lets whatever the handler has put off run first; an error from it would otherwise come after
  // the check.
  await new Promise(done => setTimeout(done))
  expect(failed).not.toHaveBeenCalled()
})

test('a text box takes what a browser fills in, and lets go of copied blanks when it is left', async () => {
  const value = ref('')
  const root = mount(() =>
    h(VInputBox, { value: value.value, validator: {}, onInput: text => (value.value = text) }),
  )
  const box = root.querySelector('input')!
  const after = async (text: string, event: Event) => {
    box.value = text
    box.dispatchEvent(event)
    await nextTick()
    return value.value
  }
  // The blank at the end stays while the box is in use; taking it away here would hinder typing
  // between two words.
  expect(await after('13800138000 ', new Event('input'))).toBe('13800138000 ')
  expect(await after('n', new InputEvent('input', { isComposing: true })), 'half a word').toBe('13800138000 ')
  // No input event comes before this one, so leaving the box has to report the text by itself.
  // Blanks at both ends go, the one inside stays.
  expect(await after(' 小 明 ', new Event('blur'))).toBe('小 明')
  expect(box.value).toBe('小 明')
})

test.for<[string, () => VNode[], string]>([
  ['the first choice', () => [choice('去修改'), choice('取消')], '去修改'],
  ['no deletion', () => [choice('删除', 'red'), choice('取消')], ''],
  ['the only field', () => [choice('获取验证码'), h('input', { placeholder: '手机号' })], '手机号'],
  ['none of several fields', () => [h('input'), h('textarea'), choice('发布')], ''],
])('Enter is for %s of a dialog, and Escape closes it', async ([, content, focused]) => {
  const closed = vi.fn()
  mount(() => [h(QDialog, { type: 'default', visible: true, closeVisible: true, onClose: closed }, content)])
  await nextTick()
  const active = document.activeElement as HTMLInputElement
  // The empty name stands for the dialog itself having the focus. A button has no placeholder, so
  // its text is taken.
  const name = active.role === 'dialog' ? '' : (active.placeholder ?? active.textContent?.trim())
  expect(name).toBe(focused)
  // As a press beside the dialog does.
  active.blur()
  // The focus is on the body now. This Enter has to bring it back to the choice or field that had
  // it, without closing the dialog: the single call counted below is Escape's.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  if (focused) expect(document.activeElement).toBe(active)
  active.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(closed).toHaveBeenCalledOnce()
})

test('a page of another host that does not come can be asked for again', async () => {
  // `fetch` rejects with a TypeError when the network fails. The second answer is undefined, so
  // the page may go by its arrival alone and not read it.
  const answers = vi.fn().mockRejectedValueOnce(new TypeError()).mockResolvedValue(undefined)
  vi.stubGlobal('fetch', answers)
  onTestFinished(() => void vi.unstubAllGlobals())
  const root = mount(() => h(OutsidePage, { src: 'http://shop.test/gifts?token=1', title: '积分商城' }))
  const frame = () => root.querySelector('iframe')
  await vi.waitFor(() => expect(root.textContent).toContain('请检查网络'))
  expect(frame()).toBeNull()
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(frame()!.title).toBe('积分商城'))
  expect(root.textContent).toContain('正在加载')
  // Having the frame is not enough: the loading text stays until the frame reports that it has
  // loaded.
  frame()!.dispatchEvent(new Event('load'))
  await nextTick()
  expect(root.textContent).toBe('')
})

test('the name that is on its way to the service stands still, and the button shows it', async () => {
  // Never settles, which keeps the card in the state of sending.
  const save = () => new Promise<void>(() => {})
  const root = mount(() => h(RealNameCard, { pattern: /^.{2,10}$/, save }))
  const field = root.querySelector('input')!
  field.value = '王小星'
  field.dispatchEvent(new Event('input'))
  root.querySelector('button')!.click()
  await nextTick()
  expect([field.readOnly, root.querySelector('button')!.ariaBusy]).toEqual([true, 'true'])
})

test('a name is judged once its word is there', async () => {
  const root = mount(() => h(RealNameCard, { pattern: /^.{2,10}$/, save: vi.fn() }))
  const field = root.querySelector('input')!
  const type = async (value: string, event: string) => {
    field.value = value
    field.dispatchEvent(new Event(event))
    await nextTick()
    return root.querySelector('small')!.textContent
  }
  // Between start and end of a composition the text is half a word: "w" is too short for the
  // pattern but brings no message. "王" is just as short, and is judged because the composition has
  // ended.
  field.dispatchEvent(new Event('compositionstart'))
  expect(await type('w', 'input')).toBe('')
  expect(await type('王', 'compositionend')).toBe('真实姓名的长度需在2到10个字符')
  expect(await type('王小星', 'input')).toBe('')
})

test('a key that is pressed twice does not answer the dialog that it has opened', async () => {
  const opened = 5000
  // The dialog takes its time of opening from this clock, and the events below get stamps relative
  // to it.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(opened)
  onTestFinished(() => clock.mockRestore())
  mount(() => h(QDialog, { visible: true }, () => choice('确定')))
  await nextTick()
  const press = (after: number, repeat = false) => {
    const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, repeat })
    // `timeStamp` is read-only on events, so an own property covers it.
    Object.defineProperty(event, 'timeStamp', { value: opened + after })
    return document.activeElement!.dispatchEvent(event)
  }
  // False means prevented: 100 ms after the opening is too early, 1000 ms is late enough, but a
  // key held down doesn't count even then.
  expect([press(100), press(1000), press(1000, true)]).toEqual([false, true, false])
})

// The lists say whether Space at 500 and 1400 ms and Enter at 2800 and 3900 ms get through. The
// number is when a pointer was pressed, in milliseconds from the opening; a negative one lies
// before it.
test.each([
  ['a game', h('iframe'), undefined, [false, false, false, true]],
  ['a game, until a press in the dialog', h('iframe'), 100, [true, true, true, true]],
  ['a line of the chat', h('textarea'), undefined, [false, false, false, true]],
  ['a line of the other chat', h('p', { contenteditable: true }), undefined, [false, false, false, true]],
  ['a button', h('button'), undefined, [true, true, true, true]],
  ['a game, after a press on the page', h('iframe'), -900, [true, true, true, true]],
])(
  'who is busy with %s when a dialog comes by itself does not answer it',
  async (_what, busy, pressed = 0, counts) => {
    // Late enough for a press at time 0 to lie 50 s back.
    const opened = 50_000
    const clock = vi.spyOn(performance, 'now').mockReturnValue(opened)
    onTestFinished(() => clock.mockRestore())
    const isOpen = ref(false)
    // `h` clones the given node and adds the tabindex, without which a frame or a paragraph might
    // not take the focus.
    const root = mount(() => [
      h(busy, { tabindex: 0 }),
      h(QDialog, { visible: isOpen.value }, () => choice('好的')),
    ])
    const send = (target: EventTarget, event: Event, timeStamp: number) => {
      Object.defineProperty(event, 'timeStamp', { value: timeStamp })
      return target.dispatchEvent(event)
    }
    const press = (key: string, after: number) =>
      send(
        document.activeElement!,
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
        opened + after,
      )
    /** Milliseconds after the opening. */
    const point = (after: number) => send(window, new Event('pointerdown'), opened + after)
    // Without a press shortly before the opening, the last one is put at time 0. A press after the
    // opening follows further down, once the dialog is there.
    point(pressed < 0 ? pressed : -opened)
    root.querySelector<HTMLElement>('[tabindex]')!.focus()
    isOpen.value = true
    await nextTick()
    if (pressed > 0) point(pressed)
    const space = [press(' ', 500), press(' ', 1400)]
    // For somebody busy, Enter 900 ms after this arrow is still refused, while the one 400 ms
    // after Tab gets through.
    press('ArrowLeft', 1900)
    space.push(press('Enter', 2800))
    press('Tab', 3500)
    expect([...space, press('Enter', 3900)]).toEqual(counts)
  },
)

test('Enter in a dialog is not for the page behind it', async () => {
  const open = ref(true)
  const run = vi.fn()
  const Page = { setup: () => useEnterKey(run), render: () => h(QDialog, { visible: open.value }) }
  mount(() => h(Page))
  const press = async (target: Element) => {
    for (const type of ['keydown', 'keyup'])
      target.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', bubbles: true }))
    await nextTick()
    // The number of runs so far, not those of this press: 0 and 0 while the dialog is open,
    // whether the key goes to it or to the body, then 1 once it is closed.
    return run.mock.calls.length
  }
  await nextTick()
  expect([await press(document.activeElement!), await press(document.body)]).toEqual([0, 0])
  open.value = false
  await nextTick()
  expect(await press(document.body)).toBe(1)
})

test('a dialog has the keyboard, or the text box in it, and gives it back', async () => {
  const open = ref(false)
  const content = ref('b')
  const root = mount(() => [
    h('button'),
    h(QDialog, { visible: open.value }, () =>
      h(content.value, { onVnodeMounted: ({ el }: { el: unknown }) => (el as HTMLElement).focus() }),
    ),
  ])
  const button = root.querySelector('button')!
  // Focused just once: the second round finds the focus here because the first has given it back.
  button.focus()
  // A `b` can't take the focus, so its `focus()` does nothing and the dialog's own section gets
  // it. An input takes it when mounted, and the dialog must not take it away again.
  for (const [inside, focused] of [
    ['b', 'SECTION'],
    ['input', 'INPUT'],
  ] as const) {
    content.value = inside
    open.value = true
    await nextTick()
    expect(document.activeElement!.tagName).toBe(focused)
    open.value = false
    await nextTick()
    expect(document.activeElement).toBe(button)
  }
})
