import paper from 'paper/dist/paper-core'
import { composes } from '#common/ui/typing'
import { itemAt, select } from '../selection'
import { inkColor, type PaintTool, type Studio } from '../studio'

const fontSize = 40

/** Where the first line's letters stand in a text box, measured from its top. */
function baseline({ fontFamily, fontSize, leading }: paper.PointText): number {
  const context = document.createElement('canvas').getContext('2d')!
  context.font = `${fontSize}px ${fontFamily}`
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText('字')
  return (Number(leading) - above - below) / 2 + above
}

/** Lays the box for typing exactly over the text, as large and as turned: there the input method opens its window. */
function layOver(box: HTMLTextAreaElement, text: paper.PointText): void {
  const { a, b, c, d, tx, ty } = paper.view.matrix.appended(text.globalMatrix)
  const { width, height } = text.internalBounds
  const { fontFamily, fontSize, leading, point } = text
  const local = text.matrix.inverseTransform(point)
  Object.assign(box.style, {
    fontFamily,
    fontSize: `${fontSize}px`,
    lineHeight: `${leading}px`,
    // Room for the next letter, so that nothing scrolls while it is typed.
    width: `${width + Number(fontSize) * 2}px`,
    height: `${Math.max(height, Number(leading))}px`,
    transform: `matrix(${[a, b, c, d, tx, ty]}) translate(${local.x}px, ${local.y - baseline(text)}px)`,
  })
}

/**
 * Starts a text, or goes on with the one that is pressed. The letters are typed into a transparent box over it.
 * `putDown` takes what was typed out of the drawing.
 */
export function textTool(
  studio: Studio,
  box: HTMLTextAreaElement,
  putDown?: (text: paper.PointText) => void,
): PaintTool {
  let typing: { text: paper.PointText; before: string } | undefined
  let endedByPress = false

  function begin(text: paper.PointText) {
    typing = { text, before: text.content }
    select([text])
    studio.setSelectedItems()
    box.value = text.content
    box.hidden = false
    layOver(box, text)
    box.focus()
  }
  /** The text stays selected, so that a colour chosen next is for it. */
  function end() {
    if (!typing) return
    const { text, before } = typing
    typing = undefined
    box.hidden = true
    const isEmpty = !text.content.trim()
    if (isEmpty) text.remove()
    else putDown?.(text)
    studio.setSelectedItems()
    if (isEmpty ? before : text.content !== before) studio.onUpdateImage()
  }
  const type = () => {
    if (!typing) return
    typing.text.content = box.value
    layOver(box, typing.text)
  }
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || composes(event)) return
    // The dialog stays open.
    event.stopPropagation()
    end()
  }
  box.addEventListener('input', type)
  box.addEventListener('keydown', pressKey)

  return {
    cursor: 'text',
    down() {
      // One that ends an empty text has missed its place, and begins a new one.
      endedByPress = !!typing?.text.content.trim()
      end()
      select([])
      studio.setSelectedItems()
    },
    // Not at the press: that takes the focus from whatever has it.
    up({ point }) {
      if (endedByPress) return
      const pressed = itemAt(point)
      if (pressed instanceof paper.PointText) return begin(pressed)
      const { fillColor } = studio.settings
      const style = { fontFamily: 'sans-serif', fontSize, fillColor: fillColor ?? inkColor }
      begin(new paper.PointText({ point, content: '', ...style }))
    },
    redraw() {
      if (typing) layOver(box, typing.text)
    },
    finish: end,
    end() {
      end()
      box.removeEventListener('input', type)
      box.removeEventListener('keydown', pressKey)
    },
  }
}
