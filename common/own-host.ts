const ownNames = new Set(['127.0.0.1', 'localhost'])

/**
 * Whether a request names this computer itself. An outside page whose name has been pointed here names its own host,
 * and would else count as one of ours for the browser.
 */
export function isOwnHost(host: string | undefined): boolean {
  return ownNames.has((host ?? '').replace(/:\d+$/, ''))
}

/** The same, and the page that asks, if it is one, lies on this computer too. */
export function isFromHere({ host, origin }: { host?: string; origin?: string }): boolean {
  return isOwnHost(host) && (origin === undefined || isOwnHost(origin.replace(/^https?:\/\//, '')))
}
