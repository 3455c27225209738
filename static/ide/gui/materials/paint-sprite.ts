/*
 * Opens the paint editor, adds a sprite with one empty costume to the VM, reports the change with
 * the same id and JSON, and then turns to the costumes tab.
 */
import { uniqueId } from '#ide/vm/unique-id'
import { emptyPictureId } from '../assets/empty-costume'
import type { IdeSession } from '../session/session'
import { activateTab, COSTUMES_TAB_INDEX } from '../store/editor-tab'
import type { SpriteDescription } from '../store/library'
import { openPaint } from '../store/modals'
import { describeSprite } from './sprite-description'

const emptySprite: SpriteDescription = {
  ...describeSprite('角色1', [{ name: '造型1', picture: `${emptyPictureId}.svg`, centre: 0 }]),
  scratchX: 36,
  scratchY: 28,
  spriteInfo: {},
}

/** A sprite that the student draws. */
export async function paintSprite({ vm, store }: IdeSession): Promise<void> {
  store.dispatch(openPaint())
  const spriteJSON = JSON.stringify(emptySprite)
  const spriteId = uniqueId()
  await vm.addSprite(spriteJSON, spriteId)
  vm.reportChange('addSprite', { spriteId, spriteJSON })
  // Put off to a later task, so the tab changes only after the current work has run.
  setTimeout(() => store.dispatch(activateTab(COSTUMES_TAB_INDEX)))
}
