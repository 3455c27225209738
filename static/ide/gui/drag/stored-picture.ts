import type { Asset, AssetStore } from '#ide/vm/asset-store'

const addresses = new WeakMap<Asset, string>()

/** The data address of a stored picture; each is worked out once, since tiles are drawn again and again. */
export function storedPicture(storage: AssetStore | undefined, assetId: string | undefined): string | null {
  const asset = assetId === undefined ? undefined : storage?.get(assetId)
  if (!asset) return null
  const address = addresses.get(asset) ?? asset.encodeDataURI()
  addresses.set(asset, address)
  return address
}
