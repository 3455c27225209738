/*
 * Holds the shell's small text helpers and vocabulary tables to fixed examples, each case a plain
 * call with its expected result and no state between them.
 */
import { expect, test } from 'vitest'
import { formatClock, formatMinutes } from './clock-text'
import { toUnderline } from './snake-case'
import { emoticonPicture, emoticons } from './vocabulary/emoticons'
import { TrackerEvent } from './vocabulary/tracker-event'
import { WebConfig } from './web-config'

test('addresses and emoticons are found in chat texts', () => {
  const text = '看 https://a.cn:81/x/y?b=1&c=%20#d 和 www.b.cn，[点赞][x[y]]'
  // The full-width comma ends the second address, since the pattern's host part takes only Latin
  // letters, digits, dots and hyphens.
  expect(text.match(WebConfig.regex.url)).toEqual(['https://a.cn:81/x/y?b=1&c=%20#d', 'www.b.cn'])
  // No bracket may stand inside a match, so `[x[y]]` yields only its inner `[y]`.
  expect(text.match(WebConfig.regex.faceMsg)).toEqual(['[点赞]', '[y]'])
})

test('records turn into snake case by their keys or their texts', () => {
  const record = { roomId: 5, userInfo: { nickName: 'fooBar' } }
  expect(toUnderline(record, 'key')).toEqual({ room_id: 5, user_info: { nick_name: 'fooBar' } })
  // Without 'key' the keys stay and the texts change.
  expect(toUnderline(record)).toEqual({ roomId: 5, userInfo: { nickName: 'foo_bar' } })
})

test.each([
  [75, '01:15'],
  [3725, '01:02:05'],
  [59.2, '00:59'],
  [0, '00:00'],
])('%s s read %s', (seconds, text) => {
  expect(formatClock(seconds)).toBe(text)
})

test('a rest of an hour counts down in minutes', () => {
  // 3600 stays "60:00", where `formatClock` would go over to hours.
  expect([75, 3600].map(formatMinutes)).toEqual(['01:15', '60:00'])
})

test('emoticons keep their words and pictures, log events their codes', () => {
  expect(emoticons).toHaveLength(50)
  expect(['[微笑]', '[努力]', '[再见]', '[没有]'].map(emoticonPicture)).toEqual([
    './img/emotions/14.png',
    './img/emotions/fitting.png',
    './img/emotions/再见.png',
    undefined,
  ])
  expect(TrackerEvent.IM_LOGIN).toBe('im_login')
})
