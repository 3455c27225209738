/** What the service wants done about a new version. The service knows the numbers; the names are ours. */
export const UpgradeKind = { notAvailable: 0, canAvailable: 1, force: 2, useWeb: 3 } as const

/** A service may not know Linux, and offer what is for Windows. Packages are named `tavomi-VERSION-SYSTEM.zip`. */
export function isForSystem(packageAddress: string, system: string): boolean {
  const [, named] = /tavomi-[^/]+-(linux|win32|darwin)\.zip/.exec(packageAddress) ?? []
  return !named || named === system
}
