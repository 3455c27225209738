import { expect, test } from 'vitest'
import { blockRow } from '#common/blocks/table'
import { makeToolboxXml } from '#ide/blocks/toolbox'
import { blockProfile } from '#ide/vm/block-profile'
import { Runtime } from '#ide/vm/runtime'

/** Categories whose blocks do not run yet. */
const later = ['location']

test('every block of the palette does something when it runs', () => {
  const runtime = new Runtime(blockProfile)
  const palette = makeToolboxXml(true) + makeToolboxXml(false, 'sprite')
  const opcodes = new Set([...palette.matchAll(/<block type="([^"]+)"/g)].map(([, opcode]) => opcode!))
  expect(opcodes.size).toBeGreaterThan(100)
  const idle = [...opcodes].filter(opcode => !runtime.knowsBlock(opcode))
  expect(idle.filter(opcode => !later.includes(blockRow(opcode)?.category ?? ''))).toEqual([])
})
