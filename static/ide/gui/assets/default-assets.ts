import { bytesOf } from '#common/data-address'
import type { AssetType, DataFormat } from '#ide/vm/asset-store'
import type { ProjectDocument } from '#ide/vm/file/document'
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

/** The project that opens when none is named, under the id 0, and the empty picture that painting starts from. */
export function startAssets(defaultProject: ProjectDocument): BuiltInAsset[] {
  const bytes = (text: string) => new TextEncoder().encode(text)
  return [
    { id: 0, assetType: 'Project', dataFormat: 'JSON', data: bytes(JSON.stringify(defaultProject)) },
    { id: emptyPictureId, assetType: 'ImageVector', dataFormat: 'SVG', data: bytes(emptyPicture) },
  ]
}

/** With the default project's pictures, of which the backdrop is a JPEG under the name of a PNG. */
export const builtInAssets: BuiltInAsset[] = [
  ...startAssets(defaultProjectDocument),
  { id: defaultBackdropId, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(meadow) },
  { id: colaPose2Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(pose2) },
  { id: colaPose1Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: bytesOf(pose1) },
]

/** What few projects need, but those at once. */
export const rareAssets = (): BuiltInAsset[] =>
  [...themePictures().values()].map(({ id, data }) => ({
    id,
    assetType: 'ImageVector',
    dataFormat: 'SVG',
    data,
  }))
