import * as Blockly from 'blockly/core'
import { styleOfColours } from './block-look'
import { type MenuEntry, menuField } from './fields/menu'
import { isHat, makeHat } from './hat'
import { forgetUnknownBlock } from './unknown-blocks'

interface ExtensionBlockJson {
  type: string
  colour?: string
  colourSecondary?: string
  colourTertiary?: string
  hasMonitor?: boolean
  args0?: { type: string; options?: MenuEntry[] | (() => MenuEntry[]) }[]
}

const monitored = new Set<string>()

/** Whether an extension's reporter can be shown on the stage. */
export const hasMonitor = (type: string) => monitored.has(type)

/** Marks the blocks of an extension. */
Blockly.Extensions.register('scratch_extension', function (this: Blockly.Block) {
  Object.assign(this, { isScratchExtension: true })
})

/** As the menus of all other blocks, they keep a value that they don't offer. */
function withOwnMenus(args: ExtensionBlockJson['args0']) {
  return args?.map(({ options, ...arg }) => {
    if (arg.type !== 'field_dropdown' || !options) return arg
    const entries = () => (typeof options === 'function' ? options() : options)
    return menuField({ ...arg, entries, otherEntries: [], changesWithTarget: false })
  })
}

/** Blocks of an extension bring their three colours themselves. */
export function defineExtensionBlocks(blocks: readonly ExtensionBlockJson[]) {
  for (const block of blocks) {
    const { colour, colourSecondary, colourTertiary, hasMonitor, args0, ...json } = block
    const primary = colour ?? '#0fbd8c'
    // Menus and outlines of one colour with the block would not be seen.
    const darker = Blockly.utils.colour.blend('#000000', primary, 0.2)!
    const other = (given?: string) => (given && given !== primary ? given : darker)
    const isMenu = args0?.[0]?.type === 'field_dropdown'
    const style = styleOfColours({
      primary: isMenu ? other(colourSecondary) : primary,
      secondary: other(colourSecondary),
      tertiary: other(colourTertiary),
    })
    forgetUnknownBlock(block.type)
    if (hasMonitor) monitored.add(block.type)
    Blockly.Blocks[block.type] = {
      init(this: Blockly.BlockSvg) {
        this.jsonInit({ ...json, args0: withOwnMenus(args0), style })
        if (isHat(this)) makeHat(this)
      },
    }
  }
}
