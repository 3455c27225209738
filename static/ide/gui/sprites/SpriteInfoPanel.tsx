/** The place of the edited sprite's name, position, size and direction. */
export function SpriteInfoPanel() {
  return null
}
