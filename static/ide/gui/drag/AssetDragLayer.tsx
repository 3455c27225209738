/** The place of the picture that follows the pointer while a tile is dragged. */
export function AssetDragLayer() {
  return null
}
