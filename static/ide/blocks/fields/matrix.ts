/*
 * Draws the lights small on the block and opens a larger grid to paint on. The string of digits is
 * the only state that counts: the picture and the grid both read it, and a touch writes a new one
 * through setValue, which validation checks. Both number the lights row by row from the top left.
 */
import * as Blockly from 'blockly/core'
import { colourDropDown } from './drop-down'
import { registerField } from './register'

/**
 * The 25 in the validation and the five columns in the style are written out and must change with
 * this.
 */
const side = 5
const dot = 4
const gap = 1
const edge = 4
/**
 * 4 * 2 + 5 * 4 + 4 * 1 = 32 units each way.
 */
const thumbnail = edge * 2 + side * dot + (side - 1) * gap

/** A picture of 5 by 5 lights, kept as 25 digits: "1" is lit. */
export class FieldMatrix extends Blockly.Field<string> {
  override SERIALIZABLE = true
  private lights: SVGElement[] = []

  constructor(config: { value?: string } = {}) {
    super(Blockly.Field.SKIP_SETUP)
    this.setValue(config.value ?? '0'.repeat(side * side))
  }

  protected override doClassValidation_(value?: string) {
    // Null makes the library keep the value it has: 24 digits are refused, not filled up.
    return /^[01]{25}$/.test(value ?? '') ? value! : null
  }

  override initView() {
    // The library's style for fields reaches what stands directly in one.
    const group = Blockly.utils.dom.createSvgElement(Blockly.utils.Svg.G, {}, this.fieldGroup_)
    // Light 7 stands in column 2 of row 1: x is 4 + 2 * 5 = 14, y is 4 + 1 * 5 = 9.
    this.lights = Array.from({ length: side * side }, (_, index) =>
      Blockly.utils.dom.createSvgElement(
        Blockly.utils.Svg.RECT,
        {
          x: edge + (index % side) * (dot + gap),
          y: edge + Math.floor(index / side) * (dot + gap),
          width: dot,
          height: dot,
          rx: 1,
        },
        group,
      ),
    )
  }

  protected override render_() {
    for (const [index, light] of this.lights.entries())
      light.setAttribute('fill', this.value_?.[index] === '1' ? '#4d5a8a' : '#dfe3f0')
    this.size_ = new Blockly.utils.Size(thumbnail, thumbnail)
  }

  protected override showEditor_() {
    const grid = document.createElement('div')
    grid.className = 'blockMatrix'
    const buttons = this.lights.map((_, index) => {
      const button = document.createElement('button')
      button.type = 'button'
      button.dataset.index = String(index)
      grid.append(button)
      return button
    })
    const draw = () => {
      for (const [index, button] of buttons.entries())
        button.classList.toggle('lit', this.value_?.[index] === '1')
    }
    // One stroke lights or clears whatever it crosses.
    let paint: string | undefined
    const touch = (event: PointerEvent) => {
      // The grid has captured the pointer and is the target of its events, so the button is looked
      // up by position. The gaps between buttons have no index and change nothing.
      const target = document.elementFromPoint(event.clientX, event.clientY) as HTMLElement | null
      const index = grid.contains(target) ? target?.dataset.index : undefined
      if (index === undefined) return
      // The first light of a stroke decides for the rest: if it was lit, the stroke clears.
      paint ??= this.value_?.[+index] === '1' ? '0' : '1'
      this.setValue(this.value_!.slice(0, +index) + paint + this.value_!.slice(+index + 1))
      draw()
    }
    grid.addEventListener('pointerdown', event => {
      paint = undefined
      grid.setPointerCapture(event.pointerId)
      touch(event)
    })
    grid.addEventListener('pointermove', event => event.buttons && touch(event))
    draw()
    Blockly.DropDownDiv.getContentDiv().append(grid)
    colourDropDown(this as Blockly.Field)
    Blockly.DropDownDiv.showPositionedByField(this as Blockly.Field)
  }
}

export const matrixField = registerField(
  'field_matrix',
  (config: { value?: string }) => new FieldMatrix(config),
)

// Without touch-action a finger's stroke would scroll instead of paint.
Blockly.Css.register(`
.blockMatrix {
  display: grid;
  grid-template-columns: repeat(5, 28px);
  gap: 4px;
  padding: 8px;
  touch-action: none;
}
.blockMatrix button {
  height: 28px;
  padding: 0;
  border: 0;
  border-radius: 6px;
  background: rgba(0, 0, 0, .25);
  cursor: pointer;
}
.blockMatrix .lit {
  background: #fff;
}
`)
