import { registerContinuousToolbox } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { PaletteCategoryItem } from './category'

// The parts that the library looks up by name when it draws a palette. Once: its styles can only be added at first.
registerContinuousToolbox()
const { registry, ToolboxCategory } = Blockly
registry.register(registry.Type.TOOLBOX_ITEM, ToolboxCategory.registrationName, PaletteCategoryItem, true)
