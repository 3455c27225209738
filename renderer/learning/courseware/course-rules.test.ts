/*
 * Checks two pure functions of the courseware downloads: linksOf, which lists the files of a
 * course in the order they are fetched, and rowOf, which turns the saved lists into the words and
 * the button of one course. Both get plain literals, so no network, page or desktop client takes
 * part.
 */
import { expect, test } from 'vitest'
import type { CoursewareEntry } from '#common/courseware'
import { rowOf } from './download-state'
import { linksOf } from './needed-files'

test('a course needs its projects, then what its questions show, then its videos', () => {
  // The same object hangs on two questions, so its address is expected twice: linksOf does not
  // remove duplicates, and the query stays on.
  const shown = { pic_url: 'http://h/b.png?x=1' }
  const course = {
    samples: [{ id: 1, project_url: 'http://h/a.sb3' }, { id: 2 }],
    questions: [
      {
        id: 1,
        content: { question: '<img src="http://h/a.png"> <a href="http://h/task.html">' },
        tip: shown,
      },
      { id: 2, tip: shown, answer: { tip_voice: 'https://h/c.mp3' } },
    ],
    videos: [{ id: 8, type: 'MAIN' as const }],
  }
  // A video has only its id here; its address is asked for just before the download. The linked
  // task.html is missing, since pages are left out.
  expect(linksOf(course).map(link => ('url' in link ? link.url : link.id))).toEqual([
    'http://h/a.sb3',
    'http://h/a.png',
    shown.pic_url,
    shown.pic_url,
    'https://h/c.mp3',
    8,
  ])
  // Null is passed on purpose: defaults in the destructuring would cover undefined only.
  expect(linksOf({ samples: null, questions: null, videos: null })).toEqual([])
})

const link = { type: 'video', id: 1 } as const
const links = (count: number) => Array.from({ length: count }, () => link)
const entry = (fields: Partial<CoursewareEntry> = {}): CoursewareEntry => ({
  id: 7,
  queue: [],
  errors: [],
  success: [],
  ...fields,
})
/**
 * 3 files done, 1 failed and 6 left make 10, hence 3/10 and 30%.
 */
const part = { queue: links(6), errors: links(1), success: ['a', 'b', 'c'] }

test.each<[string, 'queue' | 'complete' | 'errors', Partial<CoursewareEntry>, number, string[]]>([
  ['running', 'queue', part, 7, ['下载中 30%', '取消', '3/10']],
  ['about to begin', 'queue', {}, 7, ['下载中 0%', '取消', '0/0']],
  ['behind another', 'queue', part, 1, ['等待下载', '取消']],
  ['complete', 'complete', { success: ['a'] }, 1, ['已下载', '删除']],
  ['with failed files', 'complete', { errors: [link], success: ['a'] }, 1, ['下载失败', '重新下载']],
  ['that could not begin', 'errors', {}, 1, ['下载失败', '重新下载']],
])('a course %s', (_name, list, fields, current, shown) => {
  // The computed key comes last, so it replaces the empty list of the same name.
  const config = { queue: [], complete: [], errors: [], [list]: [entry(fields)] }
  const { text, button, progress } = rowOf(config, current, 7)
  expect([text, button, progress?.fraction].filter(Boolean)).toEqual(shown)
  expect(rowOf(config, current, 8)).toEqual({ text: '未下载' })
})
