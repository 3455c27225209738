import type { AssetType, DataFormat } from '#ide/vm/asset-store'
import { bytesOf } from './data-address'
import { colaPose1Id, colaPose2Id, defaultBackdropId, defaultProjectDocument } from './default-project'
import { emptyPicture, emptyPictureId } from './empty-costume'
// The pictures were drawn as the SVG files beside them, and are part of the page so that they need no request.
import pose1 from './pictures/cola-1.png?inline'
import pose2 from './pictures/cola-2.png?inline'
import meadow from './pictures/meadow.jpg?inline'
import { themePictures } from './theme-pictures'

export interface BuiltInAsset {
  id: string | number
  assetType: AssetType
  dataFormat: keyof typeof DataFormat
  data: Uint8Array
}

/**
 * The default project under the id 0 and its pictures, of which the backdrop is a JPEG under the name of a PNG, the
 * empty picture that painting starts from, and the pictures of the themes.
 */
export const builtInAssets: BuiltInAsset[] = [
  {
    id: 0,
    assetType: 'Project',
    dataFormat: 'JSON',
    data: new TextEncoder().encode(JSON.stringify(defaultProjectDocument)),
  },
  { id: defaultBackdropId, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(meadow) },
  { id: colaPose2Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(pose2) },
  { id: colaPose1Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(pose1) },
  {
    id: emptyPictureId,
    assetType: 'ImageVector',
    dataFormat: 'SVG',
    data: new TextEncoder().encode(emptyPicture),
  },
  ...[...themePictures.values()].map(
    ({ id, data }): BuiltInAsset => ({ id, assetType: 'ImageVector', dataFormat: 'SVG', data }),
  ),
]
