// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { Course } from '#common/school/lesson'
import { $Ajax } from '../shell/server-api'
import { $EventBus } from '../shell/services/event-bus'
import { toast } from '../shell/services/toast'
import LessonColumn from './LessonColumn.vue'
import { pythonLesson } from './lesson'
import { firstSteps, stepsAt } from './lesson-progress'

const chapters = [
  [10, 50],
  [80, 120],
].map((times, index) => ({
  name: `第${index + 1}章`,
  subs: times.map(relation_video_time => ({ name: `${relation_video_time}秒`, relation_video_time })),
}))

test.each([
  [60, '✓ 80秒'],
  [130, '✓✓ 120秒'],
  [45, ' 50秒'],
  [5, ' 10秒'],
  [undefined, ' 10秒'],
])('a video seen up to second %s', (limit, state) => {
  const now = stepsAt(firstSteps(chapters), limit)
  const steps = now.flatMap(({ subs }) => subs.filter(({ isGetOn }) => isGetOn).map(({ name }) => name))
  expect(`${now.map(({ isTrue }) => (isTrue ? '✓' : '')).join('')} ${steps}`).toBe(state)
})

const course: Course = {
  id: 1,
  title: '迷宫',
  python_directorys: chapters,
  questions: [{ id: 1, location: 'MAIN', content: { sample_id: '14' as never } }],
  python_sample_pythons: [11, 12, 13, 14, 15].map(id => ({
    id,
    name: `任务${id}`,
    project_url: '',
    subs: [{ text_text: `做${id}` }, { text_text: '再做' }],
  })),
}

test('the cards follow the class', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  pythonLesson.value = { inClass: true } as never
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: { course } } as never)
  const root = document.createElement('div')
  createApp(LessonColumn).use(pinia).mount(root)
  const settled = () => new Promise(done => setTimeout(done))
  await settled()
  // Some clients of teachers send it so.
  const sample = (id: number) => ({ id: String(id) as never, name: '', project_url: '' })

  /** Each card by its number: locked, open and current, or finished. */
  const cards = () =>
    [...root.querySelectorAll('ul > li')]
      .map(card => {
        const state = card.matches('.locked') ? '-' : card.querySelector('.done') ? '✓' : '!'
        return card.querySelector('i')!.textContent + state + (card.matches('.now') ? '*' : '')
      })
      .join(' ')
  const press = async (text: string) => {
    const button = [...root.querySelectorAll('button')].find(own => own.textContent?.trim() === text)
    button!.click()
    await settled()
  }

  expect(cards()).toBe('1- 2- 3- 5-')
  await press('任务要求')
  expect(toast).toMatchObject({ msg: '暂未解锁', type: 'default' })
  $EventBus.emit('work-passed')
  await settled()
  expect(cards()).toBe('1- 2- 3- 5-')

  $EventBus.emit('break-point', sample(13))
  await settled()
  expect(root.textContent).toContain('做13')
  await press('下一页')
  expect(root.textContent).toContain('2/ 2')
  await press('返回任务列表')
  expect(cards()).toBe('1✓ 2✓ 3!* 5-')

  // The main question's card shows, and the others stay as they were.
  $EventBus.emit('break-point', { ...sample(14), isMainQuestion: true })
  await settled()
  expect(root.textContent).toContain('1/ 2')
  await press('返回任务列表')
  expect(cards()).toBe('1✓ 2✓ 3! 4!* 5-')
  $EventBus.emit('work-passed')
  await settled()
  expect(cards()).toBe('1✓ 2✓ 3! 4✓ 5-')

  $EventBus.emit('video-end-python')
  await settled()
  expect(cards()).toBe('1✓ 2✓ 3✓ 4✓ 5✓')
  expect(root.querySelectorAll('ol .passed')).toHaveLength(2)
})

test('a task that comes before the lesson’s data is the current one all the same', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  pythonLesson.value = { inClass: true } as never
  let answer = (_lesson: object) => {}
  vi.spyOn($Ajax, 'GetClassInfo').mockReturnValue(new Promise(done => (answer = done)) as never)
  const root = document.createElement('div')
  const app = createApp(LessonColumn).use(pinia)
  app.mount(root)
  $EventBus.emit('break-point', { id: 12, name: '', project_url: '' })
  answer({ study_schedule: { course } })
  await vi.waitFor(() => expect(root.textContent).toContain('做12'))
  app.unmount()
})
