import { type AssetRequest, AssetStore, DataFormat } from '#ide/vm/asset-store'
import { type BuiltInAsset, builtInAssets, rareAssets } from './default-assets'

/**
 * The one asset store of the IDE's page. A project's id is the address of its file.
 * @param assetsBase the folder that costumes and sounds are fetched from
 */
export function createAssetStore(assetsBase: string, builtIn: BuiltInAsset[] = builtInAssets): AssetStore {
  const fromFolder = ({ assetId, dataFormat }: AssetRequest) => `${assetsBase}/${assetId}.${dataFormat}`
  const picture = (request: AssetRequest) => request.rawURL ?? fromFolder(request)
  const add = (assets: BuiltInAsset[]) => {
    for (const { assetType, dataFormat, data, id } of assets)
      store.cache(assetType, DataFormat[dataFormat], data, id)
  }
  const store: AssetStore = new AssetStore(
    {
      Project: ({ assetId }) => assetId,
      ImageVector: picture,
      ImageBitmap: picture,
      Sound: fromFolder,
    },
    () => add(rareAssets()),
  )
  add(builtIn)
  return store
}
