/*
 * Checks how single query values are found and decoded, and what readLaunch makes of whole
 * addresses.
 */
import { expect, test } from 'vitest'
import { getQueryValue, readLaunch } from './launch-values'

// The query is split before decoding, so `%26` stays part of the value. `%E0%A4%A` breaks off
// within a character and cannot be decoded.
test.for([
  ['token', 'token=a%26b&x=1', 'a&b'],
  ['token', 'mytoken=wrong&token=right', 'right'],
  ['token', 'mytoken=wrong', undefined],
  ['token', 'token=%E0%A4%A', undefined],
  ['token', '', undefined],
  ['token', undefined, undefined],
] as const)('%s of %s', ([name, query, value]) => expect(getQueryValue(name, query)).toBe(value))

const nothing = { token: '', lookUrl: '', previewQuery: '', previewTitle: '' }

// Only the first `=` ends the name, so `projectId=1@mode=2` stays whole.
test.for([
  ['tavomi://wisdom?token=A', { ...nothing, token: 'A' }],
  ['tavomi://wisdom', nothing],
  [
    'tavomi://open?lookURL=https%3A%2F%2Fschool.example%2Fa%3Fb%3D1',
    { ...nothing, lookUrl: 'https://school.example/a?b=1' },
  ],
  [
    'tavomi://rovikPreview?lookRovik=projectId=1@mode=2&title=%E5%B0%8F%E8%BD%A6',
    { ...nothing, previewQuery: 'projectId=1@mode=2', previewTitle: '小车' },
  ],
] as const)('launch by %s', ([address, values]) => expect(readLaunch(address)).toEqual(values))
