// @vitest-environment jsdom

import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import QCheckbox from './QCheckbox.vue'
import QCheckboxGroup from './QCheckboxGroup.vue'
import QDialog from './QDialog.vue'
import type { AllState } from './selection'
import VInputBox from './VInputBox.vue'

function mount(render: () => unknown): HTMLElement {
  const root = document.body.appendChild(document.createElement('div'))
  createApp({ render }).mount(root)
  return root
}

test('a checkbox group reports its members in their order, and follows the all-state', async () => {
  const value = ref<unknown[]>(['c'])
  const state = ref<AllState | false>(false)
  const root = mount(() =>
    h(
      QCheckboxGroup,
      {
        value: value.value,
        isIndeterminate: state.value,
        onInput: (keys: unknown[]) => (value.value = keys),
        'onUpdate:isIndeterminate': (next: AllState) => (state.value = next),
      },
      () => [h('progress'), ...['a', 'b', 'c'].map(keyValue => h(QCheckbox, { keyValue }))],
    ),
  )
  const outcome = async () => {
    for (let turn = 0; turn < 4; turn++) await nextTick()
    return [value.value.join(''), state.value]
  }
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
  const content = { setup: () => () => h('b', ++made) }
  const root = mount(() => open.value.map(visible => h(QDialog, { visible }, () => h(content))))
  const levels = () =>
    [...root.querySelectorAll<HTMLElement>('.layer')].map(layer => Number(layer.style.zIndex))
  const [first, second] = levels()
  expect(second).toBe(first! + 1)
  for (const visible of [true, false, true]) {
    open.value = [visible, false]
    await nextTick()
  }
  expect(levels()[0]).toBeGreaterThan(levels()[1]!)
  expect(made).toBe(2)
})

test('a text box that goes with the focus in it leaves no error behind', async () => {
  const shown = ref(true)
  const app = createApp({ render: () => shown.value && h(VInputBox, { value: '', validator: {} }) })
  const failed = vi.fn()
  app.config.errorHandler = failed
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const box = root.querySelector('input')!
  shown.value = false
  await nextTick()
  box.dispatchEvent(new Event('blur'))
  await new Promise(done => setTimeout(done))
  expect(failed).not.toHaveBeenCalled()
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
  button.focus()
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

test('Escape closes a dialog that has another way out, and only that one', async () => {
  const closed = vi.fn()
  const dialog = (name: string, ways: object) =>
    h(QDialog, { visible: true, onClose: () => closed(name), ...ways })
  const root = mount(() => [
    dialog('gift', {}),
    dialog('film', { closeVisible: true, closeOnClickModal: false }),
    dialog('question', { closeOnClickModal: false }),
  ])
  await nextTick()
  for (const box of root.querySelectorAll('section'))
    box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(closed.mock.calls).toEqual([['gift'], ['film']])
})
