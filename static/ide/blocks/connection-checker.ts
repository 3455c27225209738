import * as Blockly from 'blockly/core'

/** Keeps dropped blocks off the signature of a custom block: nothing goes into the inputs of a shadow. */
class ConnectionChecker extends Blockly.ConnectionChecker {
  override doDragChecks(
    dragged: Blockly.RenderedConnection,
    other: Blockly.RenderedConnection,
    distance: number,
  ) {
    return !other.getSourceBlock().isShadow() && super.doDragChecks(dragged, other, distance)
  }
}

const { registry } = Blockly
registry.register(registry.Type.CONNECTION_CHECKER, registry.DEFAULT, ConnectionChecker, true)
