declare global {
  /** Whoever starts the client from its sources also runs the local service. Resolves when it answers. */
  var startLocalService: ((port: string) => Promise<void>) | undefined
}

/** Nothing to wait for when the settings name another service, or somebody else runs it. */
export async function awaitLocalService(apiOrigin: string): Promise<void> {
  const { hostname, port } = new URL(apiOrigin)
  if (hostname === '127.0.0.1') await globalThis.startLocalService?.(port)
}
