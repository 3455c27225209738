import { JSDOM } from 'jsdom'
import { afterEach, beforeEach, vi } from 'vitest'
import type { DrawableTarget } from '../drawable-target'
import { Variable } from '../variable'
import { type Block, script } from './script'

/** Unit tests run without a page: the parser comes from here, time is the test's, and the log stays quiet. */
export function preparePage(): void {
  globalThis.DOMParser = new JSDOM().window.DOMParser
  beforeEach(() => {
    vi.useFakeTimers()
    vi.spyOn(console, 'log').mockImplementation(() => {})
    vi.spyOn(console, 'warn').mockImplementation(() => {})
  })
  afterEach(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })
}

/** Puts a script into the target, as the blocks workspace does. Answers the id of its first block. */
export function addScript(target: DrawableTarget, blocks: readonly Block[], id?: string): string {
  const xml = script(blocks, id)
  const blockId = /id="([^"]+)"/.exec(xml)![1]!
  target.blocks.blocklyListen({ type: 'create', blockId, xml }, target.runtime)
  return blockId
}

export function addVariables(target: DrawableTarget, values: Record<string, Variable['value']>): void {
  for (const [id, value] of Object.entries(values)) {
    const variable = new Variable(id, id, Array.isArray(value) ? 'list' : '')
    variable.value = value
    target.variables[id] = variable
  }
}
