/*
 * Draws a tick box on the palette's canvas for a block and reports the student's clicks as Blockly
 * change events. The ticked state lives here and is mirrored in a CSS class, which the styles
 * below turn into colours. State that the palette reads from its settings comes in through show
 * and stays silent, while a click or setCheckboxState goes through set, which also fires an event.
 */
import * as Blockly from 'blockly/core'

const { createSvgElement } = Blockly.utils.dom
const { Svg } = Blockly.utils

export const boxSize = 22

/** The box beside a reporter: ticked, its value stands on the stage. */
export class MonitorBox {
  private readonly group: SVGGElement
  private ticked = false

  constructor(private readonly block: Blockly.BlockSvg) {
    this.group = createSvgElement(Svg.G, { class: 'blockMonitorBox' }, block.workspace.getCanvas())
    this.group.dataset.id = block.id
    this.group.dataset.toggles = ''
    // The target reaches 8 units past the frame on each side: 22 + 16 = 38 wide, from -8 to 30.
    // The palette puts the block at 22 + 12 = 34, so 4 units stay free between them.
    createSvgElement(
      Svg.RECT,
      { class: 'hit', x: -8, y: -8, width: boxSize + 16, height: boxSize + 16 },
      this.group,
    )
    createSvgElement(Svg.RECT, { class: 'frame', width: boxSize, height: boxSize, rx: 6 }, this.group)
    createSvgElement(Svg.PATH, { class: 'tick', d: 'M 5.5 11.5 L 9.5 15.5 L 16.5 7' }, this.group)
    this.group.addEventListener('pointerdown', event => event.stopPropagation())
    // Else the palette would take the focus and scroll to its first block.
    this.group.addEventListener('mousedown', event => event.preventDefault())
    this.group.addEventListener('click', () => this.set(!this.ticked))
  }

  show(ticked: boolean) {
    this.ticked = ticked
    this.group.classList.toggle('ticked', ticked)
  }

  moveTo(x: number, y: number) {
    this.group.setAttribute('transform', `translate(${x}, ${y})`)
  }

  /** Whoever listens to the palette hears a change of the element "checkbox". */
  set(ticked: boolean) {
    if (ticked === this.ticked) return
    // Built before show runs, because the event takes its old value from the current state.
    const event = new Blockly.Events.BlockChange(this.block, 'checkbox', null, this.ticked, ticked)
    event.recordUndo = false
    this.show(ticked)
    Blockly.Events.fire(event)
  }

  dispose() {
    this.group.remove()
  }
}

Blockly.Css.register(`
.blockMonitorBox {
  cursor: pointer;
}
.blockMonitorBox .hit {
  fill: transparent;
}
.blockMonitorBox .frame {
  fill: #23242f;
  stroke: #8a8c9e;
  stroke-width: 1.5px;
}
.blockMonitorBox:hover .frame {
  stroke: #fff;
}
.blockMonitorBox .tick {
  fill: none;
  stroke: none;
}
.blockMonitorBox.ticked .frame {
  fill: #0089ff;
  stroke: #0089ff;
}
.blockMonitorBox.ticked .tick {
  stroke: #fff;
  stroke-width: 2.5px;
  stroke-linecap: round;
  stroke-linejoin: round;
}
`)
