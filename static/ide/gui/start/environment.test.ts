/*
 * Runs the choice of environment over a table, where each case lays a few fields over the same
 * surroundings. The module is imported only after a location has been stubbed, since it works out
 * its own ENV from location.host while it loads.
 */
import { beforeAll, expect, test, vi } from 'vitest'

vi.mock('../page', () => ({ hostPage: {}, idePage: {}, isFramed: false }))
vi.mock('../kit/device', () => ({ isIpad: false }))

/**
 * By itself this gives "prod", so a "dev" in the table comes from the fields that its case
 * changes.
 */
const alone = { framed: false, host: 'ide.school', developmentDomain: 'dev.school' }
let environmentOf: typeof import('./environment').environmentOf

beforeAll(async () => {
  vi.stubGlobal('location', new URL('http://ide.school'))
  environmentOf = (await import('./environment')).environmentOf
})

test.for([
  ['alone', {}, 'prod'],
  ['the outer page counts in a frame only', { outer: 'dev' }, 'prod'],
  ['by the outer page', { framed: true, outer: 'dev' }, 'dev'],
  ['another text of the outer page', { framed: true, outer: 'test' }, 'test'],
  ['an outer page without one', { framed: true, outer: '' }, 'prod'],
  [
    'on localhost, whatever the outer page says',
    { framed: true, outer: 'prod', host: 'localhost:8601' },
    'dev',
  ],
  ['on the development domain', { host: 'ide.dev.school' }, 'dev'],
  ['no development domain', { developmentDomain: '' }, 'prod'],
  ['forced', { debugEnv: true }, 'dev'],
  ['forced by true alone', { debugEnv: 'true' }, 'prod'],
] as const)('environment: %s', ([, page, expected]) => {
  expect(environmentOf({ ...alone, ...page })).toBe(expected)
})
