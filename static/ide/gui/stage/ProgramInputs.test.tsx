// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test } from 'vitest'
import { Emitter } from '#common/emitter'
import type { IdeApi } from '../server/ide-api'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import { startLocales } from '../store/locales'
import { slices } from '../store/slices'
import { createIdeStore } from '../store/store'
import { ProgramInputs } from './ProgramInputs'
import { stageState } from './stage-state'

// Tells React that this environment supports act(); without it React warns about updates.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

test('a program that asks again at once gets a fresh input; only "nothing" closes it', async () => {
  const runtime = new Emitter<{ ANSWER: [string] }>()
  const answers: string[] = []
  // Plays a program that asks again while its answer is still being delivered. The new question is
  // the empty string, which still wants an input.
  runtime.on('ANSWER', answer => {
    answers.push(answer)
    stageState.set({ question: '' })
  })
  const box = document.body.appendChild(document.createElement('div'))
  const store = createIdeStore(slices, { locales: startLocales({}, '', ''), api: {} as IdeApi })
  // The component reads nothing of the session but vm.runtime, so the cast is enough here.
  const session = { vm: { runtime } } as unknown as IdeSession
  await act(async () =>
    createRoot(box).render(
      <SessionContext value={session}>
        <Provider store={store}>
          <ProgramInputs />
        </Provider>
      </SessionContext>,
    ),
  )
  // The question is null at the start, so nothing at all is drawn.
  expect(box.innerHTML).toBe('')

  await act(async () => stageState.set({ question: '你几岁？' }))
  const input = box.querySelector('input')!
  expect([box.querySelector('label')?.textContent, document.activeElement]).toEqual(['你几岁？', input])
  await act(async () => {
    // React remembers the value set through the element's own property and would ignore the input
    // event as no change. The prototype's setter goes round that memory.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, ' 8 ')
    input.dispatchEvent(new Event('input', { bubbles: true }))
  })
  await act(async () => box.querySelector('button')!.click())
  // The spaces around the 8 are kept: an answer isn't trimmed.
  expect(answers).toEqual([' 8 '])
  // An input that had been reused would still hold the typed text.
  expect(box.querySelector('input')?.value).toBe('')
  // An empty question has no label, though its input is there.
  expect(box.querySelector('label')).toBeNull()
  await act(async () => stageState.set({ question: null }))
  expect(box.innerHTML).toBe('')
})
