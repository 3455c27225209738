// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { cleanMarkup } from './clean-markup'

// Each row holds a title, the markup and the exact text expected back. A style that loses a
// property is written anew, hence the semicolon behind `color: red;`. A link whose `href` is
// dropped still gets `target` and `rel`, since the hook treats every `a` alike.
test.each([
  [
    'formatting, colours and pictures stay',
    '<p style="color: red; text-align: center;"><b>真棒</b><img src="http://a/b.png" width="80"></p>',
    '<p style="color: red; text-align: center;"><b>真棒</b><img src="http://a/b.png" width="80"></p>',
  ],
  [
    'a link opens outside',
    '<a href="http://a/">看</a>',
    '<a href="http://a/" target="_blank" rel="noopener noreferrer">看</a>',
  ],
  ['a style sheet goes', 'a<style>button { display: none }</style>', 'a'],
  [
    'a form goes, its text stays',
    '<form action="http://a/">名字<input name="b"><button>好</button></form>',
    '名字好',
  ],
  [
    'nothing lies over the page',
    '<p style="position: fixed; inset: 0; margin-top: -900px; color: red" class="mask" id="app">a</p>',
    '<p style="color: red;">a</p>',
  ],
  [
    'nothing runs',
    '<a href="javascript:0">a</a><img src="x" onerror="0">',
    '<a target="_blank" rel="noopener noreferrer">a</a><img src="x">',
  ],
])('%s', (_name, markup, clean) => {
  // Compares text, not structure, so the order of attributes counts, too.
  expect(cleanMarkup(markup)).toBe(clean)
})
