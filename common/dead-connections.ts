/** As many connections as a browser keeps to one host. */
const connections = 6
/** Milliseconds after which one without any sign counts as dead. */
export const signTime = 1000

/**
 * When a connection has died in silence, the idle ones may have, too, and each new request would take another of them.
 * Small requests take them all, and those that hear nothing are given up, which closes the connection.
 */
export async function closeDead(address: string): Promise<void> {
  const request = {
    method: 'HEAD',
    mode: 'no-cors',
    // Others have connections of their own.
    credentials: 'include',
    // Otherwise all would wait for the first.
    cache: 'no-store',
    signal: AbortSignal.timeout(signTime),
  } as const
  await Promise.allSettled(Array.from({ length: connections }, () => fetch(address, request)))
}
