/*
 * Lets a tone be typed as a number or pressed on a piano. The parent class opens the text box
 * first, then the keys are built and shown below it, and the text gets the keyboard back last. A
 * pressed key goes through setEditorValue_, which changes the box and the value together.
 */
import * as Blockly from 'blockly/core'
import { keepTyping } from './drop-down'
import { FieldNumeric, type NumericConfig } from './numeric'
import { registerField } from './register'

/**
 * Remainders by 12, counted from C: 61 % 12 is 1, so 61 is black.
 */
const blackKeys = [1, 3, 6, 8, 10]

/** A tone as a number, 60 being the middle C, with a piano of two octaves under it. */
export class FieldNote extends FieldNumeric {
  protected override showEditor_(event?: Event) {
    super.showEditor_(event, false, false)
    const piano = document.createElement('div')
    piano.className = 'blockPiano'
    // 67 starts the piano at 60, 110 is held to 96, and an empty value starts at 60.
    const first = Math.min(96, Math.max(0, Math.floor((Number(this.value_) || 60) / 12) * 12))
    for (let tone = first; tone <= first + 24; tone++) {
      const key = document.createElement('button')
      key.type = 'button'
      key.dataset.tone = String(tone)
      if (blackKeys.includes(tone % 12)) key.className = 'black'
      else if (tone % 12 === 0) key.textContent = `C${tone / 12 - 1}`
      piano.append(key)
    }
    const draw = () => {
      for (const key of piano.children)
        key.classList.toggle('chosen', (key as HTMLElement).dataset.tone === String(this.value_))
    }
    piano.addEventListener('pointerdown', pressed => {
      // Keeps the focus in the text box.
      pressed.preventDefault()
      const { tone } = (pressed.target as HTMLElement).dataset
      // The tone is a string, so "0" counts too; the space around the keys has none.
      if (tone) this.setEditorValue_(tone)
      draw()
    })
    draw()
    Blockly.DropDownDiv.getContentDiv().append(piano)
    Blockly.DropDownDiv.setColour('#fff', '#c6c9d8')
    Blockly.DropDownDiv.showPositionedByField(this)
    keepTyping(this.htmlInput_)
  }
}

export const noteField = registerField(
  'field_note',
  (config: NumericConfig) => new FieldNote({ ...config, min: 0, whole: true }),
)

// A black key takes up no width, 16 - 8 - 8 = 0, and so lies across the edge between its
// neighbours.
Blockly.Css.register(`
.blockPiano {
  display: flex;
  padding: 6px;
  touch-action: manipulation;
}
.blockPiano button {
  display: flex;
  align-items: flex-end;
  justify-content: center;
  width: 26px;
  height: 84px;
  padding: 0 0 6px;
  border: 1px solid #c6c9d8;
  border-radius: 0 0 6px 6px;
  background: #fff;
  color: #7b8099;
  font: 11px sans-serif;
  cursor: pointer;
}
.blockPiano .black {
  z-index: 1;
  width: 16px;
  height: 52px;
  margin: 0 -8px;
  border-color: #292a38;
  background: #292a38;
}
.blockPiano .chosen {
  background: #d856a2;
  color: #fff;
}
`)
