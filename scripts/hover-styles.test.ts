import { createRequire } from 'node:module'
import type { Plugin, Postcss } from 'postcss'
import { expect, test } from 'vitest'
import { hoverStyles } from './hover-styles.js'

// The builder's own.
const postcss: Postcss = createRequire(createRequire(import.meta.url).resolve('vite'))('postcss')

test.each([
  ['a:hover{}', '@media (hover: hover){a:hover{}}'],
  ['li:hover b,.chosen b{}', '.chosen b{}@media (hover: hover){li:hover b{}}'],
  ['li:is(:hover, :focus) b{}', 'li:is(:hover, :focus) b{}'],
  ['button:not(:disabled):hover{}', '@media (hover: hover){button:not(:disabled):hover{}}'],
])('%s', async (written, built) => {
  const { css } = await postcss([hoverStyles as Plugin]).process(written, { from: undefined })
  expect(css.replace(/\s*([{}])\s*/g, '$1')).toBe(built)
})
