import { cleanSvg } from '#ide/render/svg'
import type { Asset, AssetStore } from '#ide/vm/asset-store'

const addresses = new WeakMap<Asset, string>()

/** The data address of a stored picture; each is worked out once, since tiles are drawn again and again. */
export function tilePicture(storage: AssetStore | undefined, assetId: string | undefined): string | null {
  const asset = assetId === undefined ? undefined : storage?.get(assetId)
  if (!asset || asset.isOversized) return null
  const address = addresses.get(asset) ?? addressOf(asset)
  addresses.set(asset, address)
  return address
}

/** Vectors as the stage shows them: as it is stored, one can take the browser minutes to draw. */
function addressOf(asset: Asset): string {
  if (asset.dataFormat !== 'svg') return asset.encodeDataURI()
  return `data:${asset.mediaType};charset=utf-8,${encodeURIComponent(cleanSvg(asset.decodeText()))}`
}
