import * as Blockly from 'blockly/core'

/** Makes a kind of field known to the block library; what it hands back puts such a field into a block's definition. */
export function registerField<C>(type: string, make: (config: C) => Blockly.Field) {
  Blockly.fieldRegistry.register(type, { fromJson: (config: unknown) => make(config as C) } as never)
  return (config: C & { name?: string }): { type: string; name?: string } => ({ ...config, type })
}
