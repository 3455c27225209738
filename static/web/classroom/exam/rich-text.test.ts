// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { parseRichText } from './rich-text'

test('course texts come without scripts, pictures from their folder', () => {
  const items = [
    { type: 'text', value: '<b>小猫</b><img src=x onerror="alert(1)">' },
    { type: 'img', value: 'a".png' },
    { type: 'video', value: 'x' },
  ]
  const page = document.createElement('div')
  // The markup is parsed by the page before it is checked, so the test sees the elements that a
  // student would get.
  page.innerHTML = parseRichText(items, 'http://h/')!
  expect(page.innerHTML).not.toContain('onerror')
  expect(page.querySelector('b')!.textContent).toBe('小猫')
  // The quote in the file name must not end the attribute. getAttribute gives the address as
  // written, where the src property would resolve the bare x.
  expect([...page.querySelectorAll('img')].map(picture => picture.getAttribute('src'))).toEqual([
    'x',
    'http://h/a".png',
  ])
  expect(parseRichText(undefined, '')).toBeUndefined()
})
