/** What the service wants done about a new version. The service knows the numbers; the names are ours. */
export const UpgradeKind = { notAvailable: 0, canAvailable: 1, force: 2, useWeb: 3 } as const
