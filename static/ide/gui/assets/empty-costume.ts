import type { CostumeRecord } from '#ide/vm/costume'

/** Known to every project: it is always in the asset store. */
export const emptyPictureId = 'cd21514d0531fdffb22204e0ec5ed84a'
export const emptyPicture =
  '<svg version="1.1" xmlns="http://www.w3.org/2000/svg" width="2" height="2" viewBox="-1 -1 2 2"></svg>'

/** A vector costume that nothing is drawn on yet. */
export function emptyCostume(name: string): CostumeRecord & { md5: string } {
  return {
    name,
    md5: `${emptyPictureId}.svg`,
    rotationCenterX: 0,
    rotationCenterY: 0,
    bitmapResolution: 1,
    skinId: null,
  }
}
