/*
 * Checks which addresses yield a file name: the last path segment without query or fragment, still
 * percent-encoded. Folders, pages and names that `isFileName` refuses yield `undefined`.
 */
import { expect, test } from 'vitest'
import { coursewareFile } from './courseware'

test.each([
  ['http://h/media/ab12.png?x=1/2', 'ab12.png'],
  ['https://h/%E5%9B%BE%201.svg#t', '%E5%9B%BE%201.svg'],
  ['http://h/a/..', undefined],
  ['http://h/a/..\\..\\b.png', undefined],
  ['http://h/a/', undefined],
  ['http://h', undefined],
  ['http://h/a/task.html?id=1', undefined],
  ['http://h/aux.png', undefined],
  ['', undefined],
])('%s is kept as %s', (address, name) => {
  expect(coursewareFile(address)).toBe(name)
})
