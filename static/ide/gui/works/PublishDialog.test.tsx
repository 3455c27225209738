// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import type { Sample } from '../store/project'
import { PublishDialog } from './PublishDialog'
import { publishTexts } from './publish-texts'

// Lets React accept the `act` calls below without a warning.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

async function openDialog(sample: Sample | null, projectName = '飞船') {
  // A fresh body, so that the queries below find the fields of this dialog alone.
  document.body.innerHTML = '<div id="app"></div>'
  const onPublishProject = vi.fn()
  const dialog = { projectName, sample, onPublishProject, onRequestClose: vi.fn(), onDismiss: vi.fn() }
  const root = createRoot(document.getElementById('app')!)
  // Rendering again into the same root keeps the typed state, as when new props come while the
  // dialog is open.
  const show = (known: Partial<typeof dialog>) =>
    act(async () => root.render(<PublishDialog {...dialog} {...known} />))
  await show({})
  // Taken in document order: name, description, guide.
  const [name, description, guide] = document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
    'input, textarea',
  )
  // The publish button stands last, after that of the header.
  const button = [...document.querySelectorAll('button')].at(-1)!
  const type = (field: HTMLElement, text: string) =>
    act(async () => {
      // React keeps its own note of the value on the element. The prototype's setter goes past it,
      // so the input event counts as a change.
      Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!.set!.call(field, text)
      field.dispatchEvent(new Event('input', { bubbles: true }))
    })
  const publish = async () => {
    await act(async () => button.click())
    // The arguments of the latest call, which may be an earlier one if this click did nothing.
    return onPublishProject.mock.lastCall
  }
  return { name: name!, description: description!, guide: guide!, button, type, publish, show }
}

test('texts are cut between characters, and only a name is needed', async () => {
  const { name, description, button, type, publish } = await openDialog(null)
  expect(await publish()).toEqual(['飞船', publishTexts.pubDefDescription, publishTexts.pubDefOption])
  await type(name, '')
  expect(button.disabled).toBe(true)
  // The rocket takes two units, so the text has 31. A cut at 30 leaves half of it, which is
  // dropped too, and 29 characters remain.
  await type(name, `${'船'.repeat(29)}🚀`)
  await type(description, 'x'.repeat(200))
  expect(document.body.textContent).toContain('120/120')
  expect(await publish()).toEqual(['船'.repeat(29), 'x'.repeat(120), publishTexts.pubDefOption])
})

test("the guide of a lesson's sample stays as it is, however long", async () => {
  // Longer than the 120 that typing allows. The limit acts on input, and a disabled field gets
  // none.
  const operation_guide = 'y'.repeat(130)
  const { guide, publish } = await openDialog({ classWork: true, description: '介绍', operation_guide })
  expect(guide.disabled).toBe(true)
  expect(document.body.textContent).toContain('130/120')
  expect(await publish()).toEqual(['飞船', '介绍', operation_guide])
})

test('texts that come from the service meanwhile replace none that are typed', async () => {
  const { name, type, publish, show } = await openDialog(null)
  await type(name, '火箭')
  // Only the name was typed. The other two fields have no state of their own yet and show the new
  // sample.
  await show({ projectName: '登月', sample: { description: '介绍', operation_guide: '按空格' } })
  expect(await publish()).toEqual(['火箭', '介绍', '按空格'])
})
