// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import ChatBubble from './ChatBubble.vue'
import type { ChatMessage } from './chat-message'

/**
 * Mounting is synchronous, so the caller can query the detached root at once. The fields of item
 * are spread last and replace the defaults.
 */
function show(item: Partial<ChatMessage>): HTMLElement {
  const root = document.createElement('div')
  const line = { size: 'small', name: '小明', time: '2026-12-30 13:00:00', content: 'a.png', ...item }
  createApp(ChatBubble, { item: line, myAvatar: 'me.png' }).mount(root)
  return root
}

/**
 * The total is always 10, so 4 is under way and 10 has arrived, as isTransferring compares the two
 * numbers.
 */
const file = (current: number) => ({
  name: '作业.txt',
  total: 10,
  current,
  blob: null,
})

// A sent file has current 0 of 10 and still no bar, because status 3 outweighs the numbers. A
// received file gets no status here, so its numbers alone decide. Type 9 has no row in bubbles,
// hence no side and no parts.
test.each<[string, Partial<ChatMessage>, string, string[]]>([
  ['a text on its way', { type: 1, status: 1 }, 'right', ['.text', '.sending']],
  ['a text that did not leave', { type: 1, status: 2 }, 'right', ['.text', '.failed']],
  ['a received text', { type: 2, status: 3 }, 'left', ['.text']],
  ['a received voice note', { type: 3, status: 3, content: '7' }, 'left', ['.note']],
  ['an own voice note', { type: 4, status: 3, content: 7 }, 'right', ['.note']],
  [
    'a file that is being sent',
    { type: 5, status: 1, file: file(4) },
    'right',
    ['.file', '.bar', '.sending'],
  ],
  ['a sent file', { type: 5, status: 3, file: file(0) }, 'right', ['.file']],
  ['a file that comes', { type: 6, file: file(4) }, 'left', ['.file', '.bar']],
  ['a file that has come', { type: 6, file: file(10) }, 'left', ['.file']],
  ['an own picture', { type: 7, status: 3 }, 'right', ['.picture']],
  ['a received picture', { type: 8, status: 3 }, 'left', ['.picture']],
  ['anything else', { type: 9 as never }, 'none', []],
])('%s', (_name, item, side, parts) => {
  const root = show(item)
  const marks = ['.text', '.note', '.file', '.picture', '.bar', '.sending', '.failed']
  // The filter keeps the order of marks, so each row must list its parts in that order. Comparing
  // the whole list also proves that the other marks are absent.
  expect(marks.filter(mark => root.querySelector(mark))).toEqual(parts)
  const article = root.querySelector('article')
  expect(article ? (article.classList.contains('own') ? 'right' : 'left') : 'none').toBe(side)
})

// The number counts the emoticon pictures, which add nothing to textContent; an unclosed bracket
// stays text. A br that ends its div adds no line break, so the div holding only a br gives
// exactly one empty line.
test.each([
  ['两个[微笑][微笑]，[微笑', '两个，[微笑', 2],
  ['<img src="x" onerror="alert(1)">1 &lt; 2 &amp; 微笑', '1 < 2 & 微笑', 0],
  ['[没有]', '[没有]', 0],
  ['第一行<div>第二行</div><div><br></div><div>第四行</div>', '第一行\n第二行\n\n第四行', 0],
  ['<div>第一行<br>第二行</div>', '第一行\n第二行', 0],
])('the text %s', (content, text, pictures) => {
  const bubble = show({ type: 2, content }).querySelector('.text')!
  expect([bubble.textContent, bubble.querySelectorAll('img').length]).toEqual([text, pictures])
})
