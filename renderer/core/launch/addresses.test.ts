/*
 * Compares whole address strings, so that a change in quoting, order or escaping shows. The first
 * table covers the pair of addresses for a class window, the second the page that a web launch
 * goes to.
 */
import { expect, test } from 'vitest'
import type { CourseKind } from '../course-kind'
import { launchAddresses, webAddress } from './addresses'

const site = 'https://site.example'
/**
 * The portal's own query and hash must not get in here. The token "a&b#c" is escaped, while the
 * params behind it stay as written.
 */
const local = `http://127.0.0.1/static/web/index.html?token=a%26b%23c&baseUrl=${site}/student/&`

test.each<[CourseKind, string | null, string, string]>([
  ['scratch', null, `${site}/scratch?token=a%26b%23c&baseUrl='${site}/student/'&`, `${local}#/scratch?`],
  [
    'scratch',
    'homeworkId=5&project_url=http://h/p.sb3',
    `${site}/scratch?token=a%26b%23c&baseUrl='${site}/student/'&homeworkId=5&project_url=http://h/p.sb3`,
    `${local}homeworkId=5&project_url=http://h/p.sb3#/scratch?homeworkId=5&project_url=http://h/p.sb3`,
  ],
  ['python', 'x=1', `${site}/scratch/pythonClass?token=a%26b%23c&x=1`, `${local}x=1#/pythonClass?x=1`],
  ['rovik', 'x=1', '', `${local}x=1#/rovik?x=1`],
])('addresses of a %s launch with the params %s', (kind, params, online, own) => {
  const place = { portal: 'http://127.0.0.1/renderer/index.html?x=1#/home', site, token: 'a&b#c', params }
  expect(launchAddresses(kind, place)).toEqual({ online, local: own })
})

// The border lies at build 232. Without a build number the comparison is made with NaN, which is
// false.
test.each([
  ['Chrome/120', '/scratch'],
  ['Chrome/120 编译版本号:231,x', '/scratch'],
  ['Chrome/120 编译版本号:232,x', '/ide_v2'],
])('on the web site, %s is sent to %s', (agent, path) => {
  expect(webAddress('site.example', agent, 'a&b', null)).toBe(`https://site.example${path}?token=a%26b&`)
})
