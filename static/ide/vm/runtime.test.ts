import { JSDOM } from 'jsdom'
import { expect, test, vi } from 'vitest'
import { script } from './test-kit/script'
import { smallProject } from './test-kit/stage-and-sprite'

globalThis.DOMParser = new JSDOM().window.DOMParser
vi.spyOn(console, 'log').mockImplementation(() => {})

test('two clicked scripts of one sprite: the first stop leaves it where it is, the second puts it back', () => {
  const { runtime, cat } = smallProject()
  const stops: string[] = []
  runtime.on('PROJECT_RUN_STOP', () => stops.push('stop'))
  for (const [id, opcode, name] of [
    ['one', 'motion_changexby', 'DX'],
    ['two', 'motion_changeyby', 'DY'],
  ] as const) {
    const xml = script([['control_forever', { SUBSTACK: [[opcode, { [name]: 10 }]] }]], id)
    cat.blocks.blocklyListen({ type: 'create', blockId: id, xml }, runtime)
    cat.blocks.blocklyListen({ element: 'stackclick', blockId: id }, runtime)
  }
  runtime._step()
  expect([cat.x, cat.y]).toEqual([10, 10])
  runtime.toggleScript('one', { stackClick: true })
  expect([cat.x, cat.y]).toEqual([10, 10])
  expect(stops).toEqual([])
  runtime.toggleScript('two', { stackClick: true })
  expect([cat.x, cat.y]).toEqual([0, 0])
  expect(stops).toEqual(['stop'])
  expect(runtime._steppingInterval).toBeUndefined()
})
