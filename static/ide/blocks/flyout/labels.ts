import * as Blockly from 'blockly/core'

/** What is kept waits out of sight, since a palette is drawn in portions. */
export const away = 100_000

/** Measuring their texts takes long, so labels and buttons stay from one palette to the next. */
function reusing(Base: new () => Blockly.IFlyoutInflater) {
  return class extends Base {
    private readonly kept = new Map<string, Blockly.FlyoutItem>()
    private readonly states = new WeakMap<Blockly.FlyoutItem, string>()

    override load(state: object, flyout: Blockly.IFlyout) {
      const key = JSON.stringify(state)
      const kept = this.kept.get(key)
      this.kept.delete(key)
      const item = kept ?? super.load(state, flyout)
      if (kept) (kept.getElement() as Blockly.FlyoutButton).moveTo(0, 0)
      this.states.set(item, key)
      return item
    }

    override disposeItem(item: Blockly.FlyoutItem) {
      const key = this.states.get(item)
      const element = item.getElement()
      if (!key || this.kept.has(key) || !(element instanceof Blockly.FlyoutButton))
        return super.disposeItem(item)
      element.moveTo(-away, 0)
      this.kept.set(key, item)
    }

    /** Drops what the new palette had no use for. */
    dropKept() {
      for (const item of this.kept.values()) super.disposeItem(item)
      this.kept.clear()
    }
  }
}

export const PaletteLabels = reusing(Blockly.LabelFlyoutInflater)
export const PaletteButtons = reusing(Blockly.ButtonFlyoutInflater)
