import { deployment } from '#common/deployment'

/** What the service says of the newest version. Spelled so by it. */
export interface NewVersionInfo {
  version: string
  /** The package on the spare source. Both addresses may be relative to their folder of packages. */
  remain_url: string
  sha512: string
  size: number
  /** The package on the first source. */
  resource_url: string
  create_time: string
}

export interface UpdateInfo {
  version: string
  address: string
  spareAddress: string
  sha512: string
  size: number
}

export function readUpdateInfo(info: Partial<NewVersionInfo> | undefined): UpdateInfo | undefined {
  if (!info?.version || !info.resource_url) return undefined
  // It names a file and a folder.
  if (!/^[\w.+-]+$/.test(info.version)) return undefined
  const { packages, sparePackages } = deployment()
  return {
    version: info.version,
    address: absolute(info.resource_url, packages),
    spareAddress: info.remain_url ? absolute(info.remain_url, sparePackages) : '',
    sha512: info.sha512 ?? '',
    size: info.size ?? 0,
  }
}

function absolute(address: string, folder: string): string {
  return URL.canParse(address, `${folder}/`) ? new URL(address, `${folder}/`).href : address
}
