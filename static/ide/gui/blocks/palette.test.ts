/*
 * Builds the palettes of a stage and a sprite once the extensions are loaded, and checks that the
 * runtime knows each opcode they offer.
 */
import { expect, test, vi } from 'vitest'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'

vi.mock('../log', () => ({}))
const { fetchExtensions, paletteOf } = await import('./palette')

test('every block of the palette does something when it runs', async () => {
  const { vm, runtime, stage, cat } = smallProject()
  fetchExtensions(vm)
  // fetchExtensions gives no promise to wait for, so this polls; a category that is still to come
  // would leave its blocks out unnoticed.
  await vi.waitFor(() => expect(runtime._blockInfo).toHaveLength(3))
  const opcodesOf = (palette: string) =>
    new Set([...palette.matchAll(/<block type="([^"]+)"/g)].map(([, opcode]) => opcode!))
  const [ofStage, ofSprite] = [stage, cat].map(target => opcodesOf(paletteOf(target)))
  expect([...ofStage!].filter(opcode => opcode.startsWith('pen_'))).toEqual(['pen_clear'])
  const opcodes = [...new Set([...ofStage!, ...ofSprite!])]
  expect(opcodes.length).toBeGreaterThan(120)
  expect(opcodes.filter(opcode => !runtime.knowsBlock(opcode))).toEqual([])
})
