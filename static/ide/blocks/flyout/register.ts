import { registerContinuousToolbox } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { PaletteCategoryItem } from './category'
import { PaletteInflater } from './inflater'
import { PaletteButtons, PaletteLabels } from './labels'

/** Makes the parts known that the library looks up by name when it draws a palette. */
export function registerPaletteParts() {
  registerContinuousToolbox()
  const { registry, ToolboxCategory } = Blockly
  registry.register(registry.Type.TOOLBOX_ITEM, ToolboxCategory.registrationName, PaletteCategoryItem, true)
  registry.register(registry.Type.FLYOUT_INFLATER, 'block', PaletteInflater, true)
  registry.register(registry.Type.FLYOUT_INFLATER, 'label', PaletteLabels, true)
  registry.register(registry.Type.FLYOUT_INFLATER, 'button', PaletteButtons, true)
}
