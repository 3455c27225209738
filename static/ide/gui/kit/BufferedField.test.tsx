// @vitest-environment jsdom
import { act, type ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { BufferedField } from './BufferedField'

// Tells React that updates here are wrapped in `act`; otherwise it warns.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

async function fieldOf(element: ReactNode) {
  const box = document.body.appendChild(document.createElement('div'))
  await act(async () => createRoot(box).render(element))
  const field = box.querySelector('input')!
  const type = (text: string) =>
    act(async () => {
      // React remembers the last value assigned through the element's own `value` property and
      // ignores an input event that brings nothing new. The prototype's setter goes round that
      // memory, so `onChange` fires as for real typing.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text)
      field.dispatchEvent(new Event('input', { bubbles: true }))
    })
  return { field, type }
}

// Each row has a description, the text typed over a value of 10, and the values that `onSubmit`
// should get, an empty list meaning no call.
test.for([
  ['a number', '12.5', [12.5]],
  ['a word', 'abc', []],
  ['nothing', '', []],
  ['blanks', '  ', []],
  ['no finite number', 'Infinity', []],
  ['what stood there before', '10', []],
  ['zero', '0', [0]],
  ['full-width digits', '－１００。５', [-100.5]],
] as const)('a number field with %s', async ([, text, handedOver]) => {
  const onSubmit = vi.fn()
  const { field, type } = await fieldOf(<BufferedField kind="number" value={10} onSubmit={onSubmit} />)
  // Without the focus, `blur` would fire no event and nothing would be handed over.
  field.focus()
  await type(text)
  expect(onSubmit).not.toHaveBeenCalled()
  await act(async () => field.blur())
  expect(onSubmit.mock.calls.flat()).toEqual(handedOver)
  // The draft is dropped on leaving, and the `value` prop is still 10. So the field shows 10 again
  // even after 12.5 was handed over.
  expect(field.value).toBe('10')
})

test('Enter hands a text over once, but not while a word is being composed', async () => {
  const onSubmit = vi.fn()
  const { field, type } = await fieldOf(<BufferedField kind="text" value="可乐" onSubmit={onSubmit} />)
  // `isComposing` is what an input method reports while Enter merely ends a word.
  const enter = (isComposing: boolean) =>
    act(async () => {
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing, bubbles: true }))
    })
  field.focus()
  await type('小猫')
  await enter(true)
  expect(onSubmit).not.toHaveBeenCalled()
  await enter(false)
  // Enter has already blurred the field and cleared the draft, so coming back and leaving again
  // hands over nothing.
  await act(async () => {
    field.focus()
    field.blur()
  })
  expect(onSubmit.mock.calls).toEqual([['小猫']])
})
