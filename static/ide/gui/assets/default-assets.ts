import type { AssetType, DataFormat } from '#ide/vm/asset-store'
import { colaPose1Id, colaPose2Id, defaultBackdropId, defaultProjectDocument } from './default-project'
// The pictures were drawn as the SVG files beside them, and are part of the page so that they need no request.
import pose1 from './pictures/cola-1.png?inline'
import pose2 from './pictures/cola-2.png?inline'
import meadow from './pictures/meadow.jpg?inline'

export interface BuiltInAsset {
  id: string | number
  assetType: AssetType
  dataFormat: keyof typeof DataFormat
  data: Uint8Array
}

function decode(dataAddress: string): Uint8Array {
  return Uint8Array.from(atob(dataAddress.slice(dataAddress.indexOf(',') + 1)), letter =>
    letter.charCodeAt(0),
  )
}

/** The default project under the id 0 and its pictures. The backdrop is a JPEG under the name of a PNG. */
export const defaultProject: BuiltInAsset[] = [
  {
    id: 0,
    assetType: 'Project',
    dataFormat: 'JSON',
    data: new TextEncoder().encode(JSON.stringify(defaultProjectDocument)),
  },
  { id: defaultBackdropId, assetType: 'ImageBitmap', dataFormat: 'PNG', data: decode(meadow) },
  { id: colaPose2Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: decode(pose2) },
  { id: colaPose1Id, assetType: 'ImageBitmap', dataFormat: 'PNG', data: decode(pose1) },
]
