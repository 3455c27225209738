// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { isFromElsewhere, knowFile } from './known-files'

// The first address differs from the known one in host and query but has the same file name.
// `flight-2` is not 14 to 19 digits, so it tells nothing.
test.for([
  ['sent by this window', 'http://cdn/works/179896320000012345.sb3?v=2', false],
  ['saved on another computer', 'http://oss/works/17989632999997.sb3', true],
  ['a Python project of another computer', 'http://oss/works/179896329999900042.csp', true],
  ['named by the service', 'http://oss/works/flight-2.sb3', false],
  ['no file', null, false],
] as const)('%s', ([, address, isElsewhere]) => {
  knowFile('http://oss/works/179896320000012345.sb3')
  expect(isFromElsewhere(address)).toBe(isElsewhere)
})
