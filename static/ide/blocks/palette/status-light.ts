/*
 * Adds a small circle with a tooltip to an extension's label in the palette and colours it by the
 * extension's status. The palette makes one for each label that names an extension, then passes in
 * the status through show whenever it refreshes its lights.
 */
import * as Blockly from 'blockly/core'
import { constants, type ExtensionStatus } from '../constants'

const { createSvgElement } = Blockly.utils.dom
const { Svg } = Blockly.utils
const { READY } = constants.StatusButtonState

/** The light beside the name of an extension whose blocks need a device. */
export class StatusLight {
  private readonly light: SVGCircleElement
  private readonly title: SVGTitleElement

  constructor(
    readonly extension: string,
    label: Blockly.FlyoutButton,
  ) {
    // With radius 6 and its centre 14 past the label's width, the circle begins 8 units after the
    // text.
    this.light = createSvgElement(
      Svg.CIRCLE,
      { class: 'blockStatusLight', cx: label.width + 14, cy: label.height / 2, r: 6 },
      label.getSvgRoot(),
    )
    this.title = document.createElementNS(Blockly.utils.dom.SVG_NS, 'title')
    this.light.append(this.title)
  }

  dispose() {
    this.light.remove()
  }

  show(status: ExtensionStatus) {
    this.light.classList.toggle('ready', status === READY)
    this.title.textContent = Blockly.Msg[status === READY ? 'EXTENSION_READY' : 'EXTENSION_NOT_READY']!
  }
}

Blockly.Css.register(`
.blockStatusLight {
  fill: #ff8c1a;
}
.blockStatusLight.ready {
  fill: #2fd05c;
}
`)
