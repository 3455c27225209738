import paper from 'paper/dist/paper-core'
import { createCanvas } from './board-layers'
import { select, selectedItems } from './selection'

/** The drawing as it is seen now, over white and without any marks; in pixels of the screen. */
export function pictureOfView(): HTMLCanvasElement {
  const selected = selectedItems()
  const guides = paper.project.layers.filter(({ locked, data }) => locked || data.isGuideLayer)
  const { element } = paper.view
  const canvas = createCanvas(element.width, element.height)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)

  select([])
  for (const layer of guides) layer.visible = false
  paper.view.update()
  context.drawImage(element, 0, 0)
  for (const layer of guides) layer.visible = true
  select(selected)
  return canvas
}
