/*
 * Builds the library's theme from the shared colour table. Every category yields two block styles,
 * a plain one and one for menus, while the interface colours may be overridden by the caller.
 */
import * as Blockly from 'blockly/core'
import type { Category } from '#common/blocks/row'
import { Colours, coloursOf, type InterfaceColours } from './colours'

/**
 * The table mixes block colours with interface colours. Those holding an object are categories;
 * `textField` is named apart so that it counts whatever its value is.
 */
const categories = Object.keys(Colours).filter(
  key => key === 'textField' || typeof Colours[key as keyof typeof Colours] === 'object',
) as Category[]

/** Menus in a block's inputs are drawn darker than the block. */
export function menuStyle(category: Category) {
  // `more` gives `more_menu`, the key under which `createTheme` stores the darker style.
  return `${category}_menu`
}

/** A workspace may bring interface colours of its own. */
export function createTheme(own: Partial<InterfaceColours> = {}): Blockly.Theme {
  // Overrides reach the interface colours below only; block styles come from `coloursOf`, which
  // isn't given `own`.
  const colours = { ...Colours, ...own }
  const styles: Record<string, { colourPrimary: string; colourSecondary: string; colourTertiary: string }> =
    {}
  for (const category of categories) {
    const { primary, secondary, tertiary } = coloursOf(category)
    styles[category] = { colourPrimary: primary, colourSecondary: secondary, colourTertiary: tertiary }
    styles[menuStyle(category)] = {
      colourPrimary: secondary,
      colourSecondary: secondary,
      colourTertiary: tertiary,
    }
  }
  return new Blockly.Theme(
    'tavomi',
    styles,
    {},
    {
      workspaceBackgroundColour: colours.workspace,
      toolboxBackgroundColour: colours.toolbox,
      toolboxForegroundColour: colours.toolboxText,
      flyoutBackgroundColour: colours.flyout,
      flyoutForegroundColour: colours.toolboxText,
      flyoutOpacity: 1,
      scrollbarColour: colours.scrollbar,
      scrollbarOpacity: 0.4,
      insertionMarkerColour: colours.insertionMarker,
      insertionMarkerOpacity: colours.insertionMarkerOpacity,
      replacementGlowColour: colours.replacementGlow,
      selectedGlowColour: colours.stackGlow,
    },
  )
}
