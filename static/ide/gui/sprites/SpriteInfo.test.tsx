// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { setPopoverOpen } from '../store/workspace'
import { mount } from '../test-kit/mount'
import { SpriteInfo } from './SpriteInfo'

/** Nothing has a size here. */
class NoSizes {
  observe() {}
  disconnect() {}
}
// `SpriteInfo` creates an observer as soon as it is mounted, and jsdom brings none.
vi.stubGlobal('ResizeObserver', NoSizes)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * `prepare` changes the project before the panel is drawn, so the first drawing shows its result
 * already.
 */
async function openPanel(prepare: (project: ReturnType<typeof smallProject>) => void = () => {}) {
  const project = smallProject()
  prepare(project)
  const panel = await mount(<SpriteInfo />, project.vm)
  const fields = [...panel.box.querySelectorAll('input')]
  // The first button is the eye as long as the popover is closed; for the stage there is none, and
  // this is null.
  const eye = panel.box.querySelector<HTMLButtonElement>('button')
  const post = vi.spyOn(project.vm, 'postSpriteInfo')
  return { ...project, ...panel, fields, eye, post }
}

test.for([
  {
    case: 'a sprite at broken places',
    // `Math.round` takes halves upwards: 10.5 shows as 11, but -10.5 as -10.
    prepare: ({ cat }) => cat.setXY(10.5, -10.5),
    shown: ['cat', '11', '-10', '100', '0'],
    eye: true,
    open: true,
  },
  {
    case: 'a locked sprite',
    prepare: ({ vm, cat }) => vm.lockSprite(cat.id, true),
    shown: ['cat', '0', '0', '100', '0'],
    eye: false,
    open: false,
  },
  {
    case: 'the stage',
    // The stage is not among the sprites, so the name falls back to the placeholder text and the
    // numbers stay empty.
    prepare: ({ vm, stage }) => vm.setEditingTarget(stage.id),
    shown: ['背景', '', '', '', ''],
    eye: undefined,
    open: false,
  },
] satisfies {
  case: string
  prepare(project: ReturnType<typeof smallProject>): void
  shown: string[]
  /** Whether the eye can be pressed, if there is one. */
  eye?: boolean
  open: boolean
}[])('the row for $case', async ({ prepare, shown, eye, open }) => {
  const panel = await openPanel(prepare)
  expect(panel.fields.map(({ value }) => value)).toEqual(shown)
  expect(panel.fields.map(({ disabled }) => disabled)).toEqual(Array(5).fill(!open))
  expect(panel.eye && !panel.eye.disabled).toBe(eye ?? null)
  // Sets the flag behind the field's back: a closed row must not show the dial even then.
  await act(async () => void panel.store.dispatch(setPopoverOpen(true)))
  expect(document.querySelector('[aria-label=转动方向]') !== null).toBe(open)
})

test('visiting the fields sends nothing, and each edit sends one value', async () => {
  // The field shows 11 for 10.5, so sending the shown value on blur would move the sprite and be
  // caught here.
  const { fields, eye, post } = await openPanel(({ cat }) => cat.setXY(10.5, 0))
  for (const field of fields) {
    await act(async () => field.focus())
    await act(async () => field.blur())
  }
  expect(post).not.toHaveBeenCalled()

  const type = async (place: number, text: string) => {
    const field = fields[place]!
    await act(async () => {
      field.focus()
      // React watches the `value` property of the element itself. Only the prototype's setter goes
      // past that, so that the input event counts as a change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text)
      field.dispatchEvent(new Event('input', { bubbles: true }))
    })
    await act(async () => field.blur())
  }
  // What is typed arrives unrounded, although the row shows whole numbers.
  await type(1, '-7.5')
  // Below the smallest size, so 3 is sent; the 3.5 that follows lies above it and stays.
  await type(3, '-40')
  await type(3, '3.5')
  await type(4, '200')
  await act(async () => eye!.click())
  // Compares the first argument only, not `goesOn`.
  expect(post.mock.calls.map(([info]) => info)).toEqual([
    { x: -7.5 },
    { size: 3 },
    { size: 3.5 },
    { direction: 200 },
    { visible: false },
  ])
})
