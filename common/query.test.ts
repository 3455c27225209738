/*
 * Reads and writes queries, with broken encoding, repeated names, empty pairs and missing values.
 */
import { expect, test } from 'vitest'
import { parseQuery, stringifyQuery } from './query'

test('a query keeps what callers encoded and what they did not', () => {
  expect(parseQuery('?token=a%26b%23&x=1+1&rate=100%&url=http://h/p?v=2&token=other&&flag')).toEqual({
    token: 'a&b#',
    x: '1+1',
    rate: '100%',
    url: 'http://h/p?v=2',
    flag: '',
  })
  // A plus is written as %2B, and an undefined value leaves its name out.
  expect(stringifyQuery({ token: 'a&b #+', id: 5, none: undefined })).toBe('token=a%26b%20%23%2B&id=5')
})
