/*
 * Searches the interface's source files for message ids with their default wording and checks them
 * against the Chinese catalogue.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { chinese } from './zh-cn'

const gui = join(import.meta.dirname, '..')

test('every text whose default is English has a Chinese one', () => {
  const files = readdirSync(gui, { recursive: true, encoding: 'utf8' }).filter(name => /\.tsx?$/.test(name))
  const texts = files.flatMap(name => [
    ...readFileSync(join(gui, name), 'utf8').matchAll(
      /id[=:]\s*\{?['"](gui\.[\w.]+)['"]\}?,?\s*defaultMessage[=:]\s*\{?['"]([^'"]+)['"]/g,
    ),
  ])
  const english = texts.filter(([, , text]) => !/\p{Script=Han}/u.test(text!)).map(([, id]) => id!)
  // Proves that the pattern still finds something, since an empty result would pass the next
  // check.
  expect(english).toContain('gui.gui.codeTab')
  expect(english.filter(id => !chinese[id])).toEqual([])
})
