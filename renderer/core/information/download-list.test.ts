/*
 * Checks, for one browser identity of each system, how many entries of the list have a program to
 * offer there.
 */
import { expect, test } from 'vitest'
import { downloadAddress, downloadList } from './download-list'

test.for([
  ['Windows NT 10.0; Win64; x64', 5],
  ['Macintosh; Intel Mac OS X 10_15_7', 4],
  ['X11; Linux x86_64', 0],
] as const)('%s has %i of the five programs', ([system, count]) => {
  const userAgent = `Mozilla/5.0 (${system}) AppleWebKit/537.36`
  expect(downloadList.filter(entry => downloadAddress(entry, userAgent))).toHaveLength(count)
})
