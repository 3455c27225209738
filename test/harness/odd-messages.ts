/*
 * Supplies malformed chat messages and board drawings, to test that the class pages survive them.
 * `writeOddly` puts the messages into the service's messaging in the order of the list, while the
 * figures and entries are exported for tests to send themselves. Many hold `nothing`, whose
 * conversion to text or number throws a TypeError, and which keeps this trait when it travels as
 * JSON.
 */
import type { MessageElement } from '#common/school/messages'
import type { Service } from '#service/core/service'

/** Nothing can be made of it, not even a text. */
const nothing = { toString: null, valueOf: null }

/**
 * A string goes in as it stands, so that '{' arrives as broken JSON; other data is turned into
 * JSON first, and fails later, when its fields are used.
 */
const record = (data: unknown) => ({
  type: 'custom',
  data: typeof data === 'string' ? data : JSON.stringify(data),
  description: '',
  extension: '',
})

/** What a classmate with a client of their own can send, of every kind that the class pages know. */
const oddElements: unknown[] = [
  null,
  { type: 'constructor' },
  { type: 'text', text: 7 },
  { type: 'text', text: `${'a'.repeat(100_000)}<img src=x onerror="document.title='run'">` },
  { type: 'face', index: 14, data: null },
  { type: 'image', images: null },
  { type: 'image', images: [null, { sizeType: 1, url: nothing }] },
  { type: 'file', url: "javascript:document.title='run'", name: '我的作业.doc', size: 20_480 },
  { type: 'file', url: 'http://localhost/' },
  { type: 'sound', url: null, seconds: nothing },
  { type: 'custom', data: nothing, description: 5 },
  ...['{', 'null', '7', '[]', '{"type":{}}'].map(record),
  record({ type: 'SOUND_MESSAGE', url: nothing, duration: nothing }),
  record({ type: 'PIC_MSG', url: nothing }),
  record({ type: 'REFRESH', sequenceNumber: nothing }),
  record({ messageType: 'RAW', description: 7 }),
  record({ messageType: 'RAW', description: '刷新', rawMessage: { length: 4e9 } }),
  record({ messageType: 'IMAGE', mediaId: nothing, fileName: null, size: 'a', description: null }),
  record({ messageType: 'FILE', mediaId: '../..', fileName: nothing, size: -1, description: '语音||' }),
  record({ messageType: 'FILE', mediaId: '', description: '语音' }),
]

/**
 * The cast is needed because the elements break the type on purpose.
 */
export function writeOddly({ control }: Service, from: string, to: string): void {
  for (const element of oddElements) control.areas.messaging.write(from, to, element as MessageElement)
}

/** Figures that no board can draw, for both kinds of boards. */
export const oddFigures: object[] = [
  { type: '6', x: 10, y: 10, text: 7 },
  { type: '6', x: 10, y: 10, text: '好', color: nothing },
  { type: '2', x: nothing, y: 0, w: 9, h: 9 },
  { type: '__defineGetter__' },
]
/**
 * Besides wrong values there is a method named `constructor`: plain objects inherit that name, so
 * a bare lookup in a table of methods would find something there.
 */
export const oddEntries: unknown[] = [
  null,
  { method: 'fillText', color: '#ffd166', size: 5, params: { val: nothing, x: 0, y: 0 } },
  { method: 'mergeRect', color: nothing, size: nothing, params: { left: 0, top: 0, w: 9, h: 9 } },
  { method: 'drawLine', color: '#ffd166', size: 5, params: [null, 7, { begin_point: nothing }] },
  { method: 'constructor', params: {} },
]
