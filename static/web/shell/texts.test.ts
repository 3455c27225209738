import { expect, test } from 'vitest'
import { toUnderline } from './snake-case'
import { EmotionPicDataIndex, Emotions } from './vocabulary/emotions'
import { TrackerEvent } from './vocabulary/tracker-event'
import { WebConfig } from './web-config'

test('addresses and emoticons are found in chat texts', () => {
  const text = '看 https://a.cn/x/y?b=1&c=%20#d 和 www.b.cn，[点赞][x[y]]'
  expect(text.match(WebConfig.regex.url)).toEqual(['https://a.cn/x/y?b=1&c=%20#d', 'www.b.cn'])
  expect(text.match(WebConfig.regex.faceMsg)).toEqual(['[点赞]', '[y]'])
})

test('records turn into snake case by their keys or their texts', () => {
  const record = { roomId: 5, userInfo: { nickName: 'fooBar' } }
  expect(toUnderline(record, 'key')).toEqual({ room_id: 5, user_info: { nick_name: 'fooBar' } })
  expect(toUnderline(record)).toEqual({ roomId: 5, userInfo: { nickName: 'foo_bar' } })
})

test('emoticons and log events keep their codes', () => {
  expect(Object.keys(Emotions)).toHaveLength(50)
  expect([Emotions[14], Emotions[35], Emotions[49]]).toEqual([
    ['[微笑]', './img/emotions/14.png'],
    ['[努力]', './img/emotions/fitting.png'],
    ['[再见]', './img/emotions/再见.png'],
  ])
  expect(EmotionPicDataIndex['[OK]']).toBe('36')
  expect(TrackerEvent.IM_LOGIN).toBe('im_login')
})
