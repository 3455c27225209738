import { type AssetAddress, AssetStore, DataFormat } from '#ide/vm/asset-store'
import { type BuiltInAsset, builtInAssets } from './default-assets'

/**
 * The one asset store of the IDE's page. A project's id is the address of its file.
 * @param assetsBase the folder that costumes and sounds are fetched from
 */
export function createAssetStore(assetsBase: string, builtIn: BuiltInAsset[] = builtInAssets): AssetStore {
  const fromFolder: AssetAddress = ({ assetId, dataFormat }) => `${assetsBase}/${assetId}.${dataFormat}`
  const picture: AssetAddress = request => request.rawURL ?? fromFolder(request)
  const store = new AssetStore({
    Project: ({ assetId }) => assetId,
    ImageVector: picture,
    ImageBitmap: picture,
    Sound: fromFolder,
  })
  for (const { assetType, dataFormat, data, id } of builtIn) {
    store.cache(assetType, DataFormat[dataFormat], data, id)
  }
  return store
}
