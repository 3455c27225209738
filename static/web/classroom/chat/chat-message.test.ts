// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { localDeployment } from '#common/deployment'
import type { HistoryRecord, MessageElement } from '#common/school/messages'
import { fileAddress } from '#platform/messaging/files'
import type { ImMessage } from '#platform/messaging/messaging'
import { type ChatMessage, historyMsg2ChatMessage, imMsg2ChatMessage } from './chat-message'
import { chatHtml } from './chat-text'

/**
 * The markup that chatHtml gives for an address without characters to escape, the same in href and
 * in the text.
 */
const link = (address: string) =>
  `<a href="${address}" target="_blank" rel="noopener noreferrer">${address}</a>`

test.each([
  ['<b>你好</b> & "再见"', '&lt;b&gt;你好&lt;/b&gt; &amp; &quot;再见&quot;'],
  ['看 https://a.cn/b?c=1 吧', `看 ${link('https://a.cn/b?c=1')} 吧`],
  ['http://LOCALHOST:3000/a?b=1', link('http://LOCALHOST:3000/a?b=1')],
  ['http://LOCALHOST:3000/a?b=1&%74oken=1', 'http://LOCALHOST:3000/a?b=1&amp;%74oken=1'],
  ['https://localhost:3000/?token=1', 'https://localhost:3000/?token=1'],
  ['www.a.cn', link('http://www.a.cn').replace('>http://', '>')],
  ['tavomi://wisdom?token=1 file:///etc a@b.cn', 'tavomi://wisdom?token=1 file:///etc a@b.cn'],
  [
    '[微笑][没有][OK]',
    '<img class="emotion" width="24" height="24" src="./img/emotions/14.png" alt="[微笑]">[没有]' +
      '<img class="emotion" width="24" height="24" src="./img/emotions/OK.png" alt="[OK]">',
  ],
])('the text %s', (text, html) => expect(chatHtml(text)).toBe(html))

test('a long text is read at once', () => {
  const begin = performance.now()
  // A pattern that searched the rest of the text again from each position would need time that
  // grows with the square of these 100,000 characters.
  for (const text of ['a'.repeat(100_000), 'aaa:'.repeat(25_000), '['.repeat(100_000)]) chatHtml(text)
  expect(performance.now() - begin).toBeLessThan(1500)
})

const custom = (data: string): MessageElement => ({ type: 'custom', data, description: '', extension: '' })
const kept = fileAddress('5.png')
/**
 * Neither address is one that the school keeps: the same pictures come through from a teacher and
 * are dropped from a classmate.
 */
const images = [
  { sizeType: 1, url: 'whole' },
  { sizeType: 3, url: 'small' },
]

// Addresses from t-3 and from the student's own u-7 pass unchecked, from u-8 only kept ones do.
// The last element decides the type, yet a text joins all its elements, so "a" and the face give
// "a[微笑]". 2100 bytes are 2.05 KB and round to 2. A picture that has only the whole size uses it
// as the small one too.
test.each<[string, string, MessageElement[], Partial<ChatMessage> | undefined]>([
  [
    'a text with an emoticon',
    't-3',
    [
      { type: 'text', text: 'a' },
      { type: 'face', index: 14, data: '[微笑]' },
    ],
    { text: 'a[微笑]' },
  ],
  ['a picture', 't-3', [{ type: 'image', images }], { smallImage: 'small', wholeImage: 'whole' }],
  [
    'a file',
    't-3',
    [{ type: 'file', url: 'f', name: '作业.sb3', size: 2_100 }],
    { fileName: '作业.sb3', fileSize: 2 },
  ],
  [
    "the teacher's voice note",
    't-3',
    [custom('{"type":"SOUND_MESSAGE","url":"n","duration":3}')],
    { duration: 3, audioStatus: 'default' },
  ],
  [
    'the own one',
    'u-7',
    [custom('{"type":"SOUND_MESSAGE","url":"n","duration":3}')],
    { audioStatus: 'played', isMy: true },
  ],
  [
    'a picture by its address',
    't-3',
    [custom('{"type":"PIC_MSG","url":"p"}')],
    { smallImage: 'p', wholeImage: 'p' },
  ],
  [
    "a classmate's picture",
    'u-8',
    [{ type: 'image', images: [{ sizeType: 1, url: kept }] }],
    { wholeImage: kept },
  ],
  ["a classmate's picture from elsewhere", 'u-8', [{ type: 'image', images }], undefined],
  ['one by its address', 'u-8', [custom('{"type":"PIC_MSG","url":"http://a.cn/p"}')], undefined],
  [
    'a voice note from elsewhere',
    'u-8',
    [custom('{"type":"SOUND_MESSAGE","url":"http://a.cn/n"}')],
    undefined,
  ],
  ['a command', 't-3', [custom('{"type":"LOCK"}')], undefined],
  ['no JSON', 't-3', [custom('{')], undefined],
])('%s, as it arrives', (_name, from, elements, expected) => {
  const head = {
    ID: '1',
    conversationType: 'C2C',
    conversationID: 'C2Ct-3',
    to: 'u-7',
    time: 5,
    status: 'success',
  } as const
  const message = imMsg2ChatMessage({ ...head, from, elements }, 'u-7')
  // Seconds become milliseconds, 5 to 5000. The key is random, so only the listed fields are
  // compared.
  if (expected) expect(message).toMatchObject({ ...expected, time: 5000, fromAccount: from })
  else expect(message).toBeUndefined()
})

test('a classmate’s voice note plays from the secure site, whatever its server calls itself', () => {
  vi.stubGlobal('tavomiDeployment', { ...localDeployment, messagingOrigin: 'https://im.school' })
  // Runs also when the expectation fails, so the stubbed deployment does not reach later tests.
  onTestFinished(() => void vi.unstubAllGlobals())
  const url = 'http://im.school/messaging/files/5.mp3'
  const elements = [custom(JSON.stringify({ type: 'SOUND_MESSAGE', url, duration: 3 }))]
  const message = imMsg2ChatMessage({ from: 'u-8', time: 5, elements } as ImMessage, 'u-7')
  expect(message).toMatchObject({ audioUrl: 'https://im.school/messaging/files/5.mp3' })
})

test('a link shows also where the browser cannot tell whether an address is one', () => {
  const { canParse } = URL
  onTestFinished(() => void Object.assign(URL, { canParse }))
  // chatHtml has to manage with the URL constructor and its exception; a call of canParse would
  // throw here.
  Object.assign(URL, { canParse: undefined })
  expect(chatHtml('https://a.cn')).toBe(link('https://a.cn'))
})

// The blank in 'file ' is trimmed before the type is told. A sound with content yields no element
// and so no message, whereas a file without content becomes a text. A picture known only in small
// serves as the whole one too, and a voice note counts as played although a teacher sent it.
test.each<[string, HistoryRecord['MsgBody'], Partial<ChatMessage> | undefined]>([
  ['a text', [{ MsgType: 'text', MsgContent: { Text: 'a' } }], { text: 'a' }],
  [
    'a picture',
    [{ MsgType: 'image', MsgContent: { ImageInfoArray: [{ Type: 3, URL: 'small' }] } }],
    { smallImage: 'small', wholeImage: 'small' },
  ],
  [
    'a file',
    [{ MsgType: 'file ', MsgContent: { UUID: '5.sb3', FileName: 'a.sb3', FileSize: 1024 } }],
    { fileUrl: expect.stringMatching(/^http.*\/5\.sb3$/), fileSize: 1 },
  ],
  ['a lost file', [{ MsgType: 'file' }], { text: '[文件消息下载地址解析出错]' }],
  [
    'a voice note',
    [{ MsgType: 'custom', MsgContent: { Data: '{"type":"SOUND_MESSAGE","url":"n"}' } }],
    { audioUrl: 'n', audioStatus: 'played' },
  ],
  ['a sound of the messaging service', [{ MsgType: 'sound', MsgContent: { Second: 2 } }], undefined],
  ['something new', [{ MsgType: 'video' }], { text: 'web端暂不支持video消息' }],
  ['a command', [{ MsgType: 'custom', MsgContent: { Data: '{"type":"REFRESH"}' } }], undefined],
])('%s, out of the history', (_name, MsgBody, expected) => {
  // MsgTime is left out, so MsgTimestamp gives the time; without both it would be the present.
  const record = { From_Account: 't-3', To_Account: 'u-7', MsgTimestamp: 5, MsgBody }
  const message = historyMsg2ChatMessage(record, 'C2Ct-3', 'u-7')
  if (expected) expect(message).toMatchObject({ ...expected, time: 5000, conversationID: 'C2Ct-3' })
  else expect(message).toBeUndefined()
})
