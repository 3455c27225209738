// @vitest-environment jsdom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { $Ajax } from '../../core/api/ajax'
import { directives } from '../../core/directives'
import { $msgBox } from '../../core/feedback/msg-box'
import PublishProject from './PublishProject.vue'
import WorksPage from './WorksPage.vue'

// No workspace is opened here, so an empty module stands in; vitest throws when an export that it
// lacks is read.
vi.mock('../../core/launch/open-workspace', () => ({}))

test('an answer that is older than what was written about a work does not take it back', async () => {
  const work = { id: 7, name: '船', type: 'NORMAL', description: '' }
  const reply = (description: string) => ({ projects: [{ ...work, description }], total: 1 }) as never
  // Answers the first request for the list only. The later ones get their answers below, before
  // the focus event asks again.
  const ask = vi.spyOn($Ajax, 'GetProjects').mockResolvedValueOnce(reply(''))
  vi.spyOn($Ajax, 'GetProject').mockRejectedValue(new Error())
  vi.spyOn($Ajax, 'UploadProjects').mockResolvedValue({ project: {} } as never)
  vi.spyOn($Ajax, 'SetOpenProject').mockRejectedValue(new Error())
  const asked = vi.spyOn($msgBox, 'confirm').mockRejectedValue(undefined)
  const app = createApp(WorksPage).use(createPinia())
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  app.mount(document.body.appendChild(document.createElement('div')))
  // `waitFor` tries again while its callback throws, as it does here until the list is drawn and
  // the button exists.
  await vi.waitFor(() => document.querySelector<HTMLElement>('article footer button')!.click())
  const introduction = await vi.waitFor(() => {
    const area = document.querySelector<HTMLTextAreaElement>('[role=dialog] textarea')
    expect(area).not.toBeNull()
    return area!
  })
  introduction.value = '它会飞'
  // Setting `value` from a script fires no event, so the component would not learn of the new text
  // without this one.
  introduction.dispatchEvent(new Event('input'))

  let answer = (_reply: never) => {}
  // Holds the second answer back until `answer` is called, so that it can arrive after the text
  // was sent.
  ask.mockReturnValueOnce(new Promise(done => (answer = done)))
  ask.mockResolvedValue(reply('它会飞'))
  // The focus makes the page ask for its list before the text is sent; that is what makes the held
  // answer the older one.
  window.dispatchEvent(new Event('focus'))
  document.querySelector<HTMLElement>('[role=dialog] .send')!.click()
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce())
  answer(reply(''))
  // The stale answer, with its empty description, must not be the last word: a third request
  // follows, and the tick lets Vue draw before the field is read.
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(3))
  await nextTick()
  expect(introduction.value).toBe('它会飞')
  // Otherwise the next test, which searches the whole document, could meet this page's dialog.
  app.unmount()
})

test('publishing takes nothing back that another device has saved since the list came', async () => {
  const work = { id: 7, name: '船', type: 'NORMAL', scratch_url: 'old.sb3' }
  // The service already holds new.sb3 while the work passed to the dialog still says old.sb3; the
  // save must carry the newer one.
  vi.spyOn($Ajax, 'GetProject').mockResolvedValue({ project: { ...work, scratch_url: 'new.sb3' } } as never)
  vi.spyOn($Ajax, 'SetOpenProject').mockResolvedValue({ program: {} } as never)
  const save = vi.spyOn($Ajax, 'UploadProjects').mockResolvedValue({ project: {} } as never)
  // Spying again on the same method gives back the earlier spy with its calls, which would spoil
  // the count below. Clearing keeps the answer just set.
  save.mockClear()
  const app = createApp(PublishProject, { work, visible: true }).use(createPinia())
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  app.mount(document.createElement('div'))
  await vi.waitFor(() => document.querySelector<HTMLElement>('[role=dialog] .send')!.click())
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce())
  expect(save.mock.lastCall![0]).toMatchObject({ id: 7, project: { name: '船', scratch_url: 'new.sb3' } })
  app.unmount()
})
