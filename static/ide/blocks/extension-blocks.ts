import * as Blockly from 'blockly/core'
import { styleOfColours } from './renderer'
import { forgetUnknownBlock } from './unknown-blocks'

interface ExtensionBlockJson {
  type: string
  colour?: string
  colourSecondary?: string
  colourTertiary?: string
}

/** Marks the blocks of an extension. */
Blockly.Extensions.register('scratch_extension', function (this: Blockly.Block) {
  Object.assign(this, { isScratchExtension: true })
})

/** Blocks of an extension bring their three colours themselves. */
export function defineExtensionBlocks(blocks: readonly ExtensionBlockJson[]) {
  for (const block of blocks) {
    const { colour, colourSecondary, colourTertiary, ...json } = block
    const primary = colour ?? '#0fbd8c'
    const style = styleOfColours({
      primary,
      secondary: colourSecondary ?? primary,
      tertiary: colourTertiary ?? primary,
    })
    forgetUnknownBlock(block.type)
    Blockly.Blocks[block.type] = {
      init(this: Blockly.BlockSvg) {
        this.jsonInit({ ...json, style })
        if (!this.outputConnection && !this.previousConnection) this.hat = 'cap'
      },
    }
  }
}
