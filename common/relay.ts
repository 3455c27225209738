import { schoolOrigins, shellGlobals } from './deployment'

/**
 * Pages of the client live on the shell's own origin, and the browser's protection stays on. Requests to the
 * school's hosts therefore go through the page server: `http://host:port/path` becomes `/relay/http/host:port/path`.
 */
export const relayPath = '/relay/'

/** Only pages that the shell serves have a relay; the same pages on the school's site call the services directly. */
export function hasRelay(): boolean {
  return shellGlobals().tavomiRelay === true
}

export function relayed(address: string): string {
  if (!hasRelay() || !/^https?:/i.test(address)) return address
  const url = new URL(address)
  return schoolOrigins().includes(url.origin) ? relayPathOf(url) : address
}

export const relayPathOf = ({ protocol, host, pathname, search }: URL): string =>
  `${relayPath}${protocol.slice(0, -1)}/${host}${pathname}${search}`

/** The address that a relay path stands for, or undefined when it is none. */
export function relayTarget(path: string): string | undefined {
  const match = /^\/relay\/(https?)\/([^/?#]+)(.*)$/.exec(path)
  return match ? `${match[1]}://${match[2]}${match[3] || '/'}` : undefined
}

/** Marks a request that is asked once more, since nothing of an answer has come: the relay opens a connection for it. */
export const askedAgainHeader = 'x-relay-again'

/**
 * What a request carries that is asked once more. The browser's cache would let it wait for the first. Other hosts than
 * the relay may refuse both.
 */
export function askedAgainHeaders(address: string): Record<string, string> {
  return relayTarget(address) ? { [askedAgainHeader]: '1', 'cache-control': 'no-cache' } : {}
}

/** Status by which the relay says that the service could not be reached. */
export const unreachableHeader = 'x-relay-unreachable'
