/** What the service says of the newest version. */
export interface NewVersionInfo {
  version: string
  /** The package on the spare source. */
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
  return {
    version: info.version,
    address: info.resource_url,
    spareAddress: info.remain_url ?? '',
    sha512: info.sha512 ?? '',
    size: info.size ?? 0,
  }
}
