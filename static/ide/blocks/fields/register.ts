import * as Blockly from 'blockly/core'

/** Makes a kind of field known to block definitions, which name it and give its configuration. */
export function registerField<C>(type: string, make: (config: C) => Blockly.Field) {
  Blockly.fieldRegistry.register(type, { fromJson: (config: unknown) => make(config as C) } as never)
}
