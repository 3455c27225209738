import * as Blockly from 'blockly/core'

const { PADDING_Y, TEST_ONLY: room } = Blockly.DropDownDiv
const { getBoundsInfo } = room
/** The library forgets the gap between a block and what opens below it, which could reach over the end of the page. */
room.getBoundsInfo = () => {
  const bounds = getBoundsInfo()
  return { ...bounds, bottom: bounds.bottom - PADDING_Y }
}

/** Gives the open drop-down the dark colour of its block, on which the white words of a menu read well. */
export function colourDropDown(field: Blockly.Field) {
  const block = field.getSourceBlock() as Blockly.BlockSvg
  // Shadows with a value are white themselves.
  const { colourTertiary } = (block.isSimpleReporter() && block.getParent()?.style) || block.style
  Blockly.DropDownDiv.setColour(colourTertiary, colourTertiary)
}

/** A drop-down takes the keys as it opens; they belong to the text above it, which the first one replaces. */
export function keepTyping(input: HTMLInputElement | null) {
  const { MOBILE, ANDROID, IPAD } = Blockly.utils.userAgent
  // There a keyboard would cover what has just opened.
  if (MOBILE || ANDROID || IPAD) return
  input?.focus({ preventScroll: true })
  input?.select()
}
