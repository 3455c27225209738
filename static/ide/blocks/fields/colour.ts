import { FieldColourHsvSliders } from '@blockly/field-colour-hsv-sliders'
import * as Blockly from 'blockly/core'
import { registerField } from './register'

/** Sliders for hue, saturation and brightness, and a button that takes a colour from the stage. */
export class FieldColourSlider extends FieldColourHsvSliders {
  /** The page's eyedropper: it calls back with the picked colour. Without one there is no button. */
  static activateEyedropper_?: (callback: (colour: string) => void) => void

  protected override showEditor_() {
    super.showEditor_()
    const content = Blockly.DropDownDiv.getContentDiv()
    const names = ['COLOUR_HUE', 'COLOUR_SATURATION', 'COLOUR_BRIGHTNESS']
    content.querySelectorAll('.fieldColourSliderLabel > span:first-child').forEach((label, index) => {
      label.textContent = Blockly.Msg[names[index]!]!
    })
    // The browser's own eyedropper would leave the page.
    for (const part of content.querySelectorAll('hr, .fieldColourEyedropper')) part.remove()
    if (!FieldColourSlider.activateEyedropper_) return
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'blockColourPick'
    button.textContent = Blockly.Msg.COLOUR_PICK!
    button.addEventListener('click', () => {
      Blockly.DropDownDiv.hide()
      FieldColourSlider.activateEyedropper_?.(colour => this.setValue(colour))
    })
    content.firstElementChild?.append(button)
  }
}

export const colourField = registerField(
  'field_colour_slider',
  (config: { value?: string }) => new FieldColourSlider(config.value),
)

Blockly.Css.register(`
.fieldColourSliderContainer {
  padding: 8px 4px 4px;
  font: 500 13px/1.4 "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
}
.fieldColourSliderContainer .fieldColourSlider {
  margin-bottom: 12px;
}
.blockColourPick {
  display: block;
  width: 100%;
  padding: 6px 8px;
  border: 0;
  border-radius: 8px;
  background: #eef0f8;
  color: #42455f;
  font: inherit;
  cursor: pointer;
}
.blockColourPick:hover {
  background: #dfe3f3;
}
`)
