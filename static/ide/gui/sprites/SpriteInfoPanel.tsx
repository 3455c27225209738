/*
 * Connects the sprite selected in the store with `SpriteInfoView`: rounded values go down, and
 * edits go to the VM. Without a selected sprite the view is disabled and gets no values.
 */
import { useMemo } from 'react'
import type { RotationStyle } from '#ide/vm/drawable-target'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { SpriteInfoView } from './SpriteInfoView'

const smallestSize = 3

/** What the student reads and edits of the selected sprite: each edit posts one value. */
export function SpriteInfoPanel() {
  const { vm } = useSession()
  const selectedId = useGui(gui => gui.targets.editingTarget) ?? ''
  const sprite = useGui(gui => gui.targets.sprites[selectedId])
  // The handlers stay the same objects until the VM or the selection changes, so a moving sprite
  // brings the view new values only.
  const handlers = useMemo(
    () => ({
      // Names the sprite by its id, which is why `selectedId` is a dependency; the other handlers
      // leave the target to the VM.
      onChangeName: (name: string) => vm.renameSprite(selectedId, name),
      onChangeX: (x: number) => vm.postSpriteInfo({ x }),
      onChangeY: (y: number) => vm.postSpriteInfo({ y }),
      // A typed 1 is sent as 3; larger sizes pass unchanged.
      onChangeSize: (size: number) => vm.postSpriteInfo({ size: Math.max(size, smallestSize) }),
      onChangeDirection: (direction: number) => vm.postSpriteInfo({ direction }),
      onChangeRotationStyle: (rotationStyle: RotationStyle) => vm.postSpriteInfo({ rotationStyle }),
      onChangeVisibility: (visible: boolean) => vm.postSpriteInfo({ visible }),
    }),
    [vm, selectedId],
  )
  const info = sprite && {
    name: sprite.name,
    x: Math.round(sprite.x),
    y: Math.round(sprite.y),
    size: Math.round(sprite.size),
    direction: Math.round(sprite.direction),
    rotationStyle: sprite.rotationStyle,
    visible: sprite.visible,
    isLock: sprite.isLock,
  }
  return <SpriteInfoView spriteId={selectedId} disabled={!sprite} {...info} {...handlers} />
}
