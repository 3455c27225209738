/*
 * Checks where a course sends the page. The page's address and token are handed in, so no browser
 * location or store is needed, and an undefined result means that the page stays.
 */
import { expect, test } from 'vitest'
import { courseAddress, type RedirectPlace } from './course-redirect'

/**
 * Its old token, baseUrl and homeworkId must all be gone from the address that comes out.
 */
const local = 'http://127.0.0.1/static/web/index.html?token=old&baseUrl=x#/scratch?homeworkId=5'
const online = 'https://site.example/scratch?token=old#/'
const moved = (route: string) => `http://127.0.0.1/static/web/index.html?token=a%26b#${route}`
const block = { type: 10, classification: 101 }
const robot = { type: 10, classification: 102 }

// An empty route skips the early return: Python on the web site has no target, so the path "/" is
// taken from the page's own hash and the page loads anew with the new token.
test.each<[string, object, Partial<RedirectPlace>, string | undefined]>([
  ['Python from the block page', { type: 11 }, {}, moved('/pythonClass')],
  ['Python on its own page', { type: 11 }, { route: 'pythonClass' }, undefined],
  ['Python on the web site', { type: 11 }, { page: online }, undefined],
  ['robot from the block page', robot, {}, moved('/rovik')],
  ['robot on the web site', robot, { page: online }, undefined],
  [
    'Python on the web site, when the student wants to enter',
    { type: 11 },
    { page: online, route: '' },
    'https://site.example/scratch/#/?token=a%26b',
  ],
  ['block on its own page', block, {}, undefined],
  ['block on its own page, opened for a homework', block, { homeworkId: '5' }, moved('/')],
  ['block from the robot page', block, { route: 'rovik' }, moved('/')],
  [
    'block on the web site',
    block,
    { page: online, route: '' },
    'https://site.example/scratch/#/?token=a%26b',
  ],
  ["Python by the portal's number", { type: 12 }, {}, moved('/pythonClass')],
  ['a kind that nobody knows', { type: 13 }, {}, undefined],
  ['no kind at all', {}, {}, undefined],
])('%s', (_name, course, place, address) => {
  // A row's own fields come last and replace these defaults.
  expect(courseAddress(course, { route: 'scratch', page: local, token: 'a&b', ...place })).toBe(address)
})
