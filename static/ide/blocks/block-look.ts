import * as Blockly from 'blockly/core'
import type { ColourSet } from './colours'

const fonts = '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", "Helvetica Neue", "Segoe UI", sans-serif'

/** A block style that is its three colours, for blocks that don't take those of a category. */
export function styleOfColours({ primary, secondary, tertiary }: ColourSet): string {
  return `${primary}/${secondary}/${tertiary}`
}

class Constants extends Blockly.zelos.ConstantProvider {
  override FIELD_TEXT_FONTFAMILY = fonts

  /** The tall letters of Chinese fonts would make every block with a menu higher than the others. */
  override setFontConstants_(theme: Blockly.Theme) {
    super.setFontConstants_(theme)
    this.FIELD_BORDER_RECT_HEIGHT = this.FIELD_DROPDOWN_BORDER_RECT_HEIGHT = this.EMPTY_INLINE_INPUT_HEIGHT
  }

  override getBlockStyle(name: string | null) {
    const [primary, secondary, tertiary] = name?.startsWith('#') ? name.split('/') : []
    if (!primary || !secondary || !tertiary) return super.getBlockStyle(name)
    return { colourPrimary: primary, colourSecondary: secondary, colourTertiary: tertiary, hat: '' }
  }
}

/** Connections glow only when the keyboard goes to them: until then nothing need be drawn for that. */
class Drawer extends Blockly.zelos.Drawer {
  protected override updateConnectionHighlights() {}
}

class Renderer extends Blockly.zelos.Renderer {
  protected override makeDrawer_(block: Blockly.BlockSvg, info: Blockly.blockRendering.RenderInfo) {
    return new Drawer(block, info as Blockly.zelos.RenderInfo)
  }

  protected override makeConstants_() {
    return new Constants()
  }
}

export const rendererName = 'tavomi'
Blockly.blockRendering.register(rendererName, Renderer)
