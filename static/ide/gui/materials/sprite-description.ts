import type { SpriteDescription } from '../store/library'

interface Costume {
  name: string
  /** File name in the asset folder. */
  picture: string
  /** The rotation centre, as far from the left as from the top. */
  centre: number
}

export function describeSprite(name: string, costumes: Costume[]): SpriteDescription {
  return {
    objName: name,
    costumes: costumes.map(({ name, picture, centre }) => ({
      costumeName: name,
      baseLayerID: -1,
      baseLayerMD5: picture,
      bitmapResolution: 1,
      rotationCenterX: centre,
      rotationCenterY: centre,
    })),
    currentCostumeIndex: 0,
    scratchX: 0,
    scratchY: 0,
    scale: 1,
    direction: 0,
    rotationStyle: 'normal',
    isDraggable: false,
    visible: true,
  }
}
