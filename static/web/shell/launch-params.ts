import { decodeText, parseQuery } from '#common/query'

/** A value of the page's own query, in front of "#". */
export function getUrlParam(name: string): string | undefined {
  return parseQuery(location.search)[name]
}

/** A value of the query behind the route. */
export function getRouteParam(name: string): string | undefined {
  return parseQuery(location.hash.split('?').slice(1).join('?'))[name]
}

/** A value that the launch has put into either query. */
export function getLaunchParam(name: string): string | undefined {
  return getUrlParam(name) || getRouteParam(name)
}

/** The Python window gets its parameters as one list, separated by "@". */
export function getPythonUrlParam(name: string): string | undefined {
  const pairs = decodeText(location.search.slice(1)).split('@')
  return pairs.find(pair => pair.startsWith(`${name}=`))?.slice(name.length + 1)
}

/** The token of the launch address, wherever the launch has put it. */
export function launchToken(): string | undefined {
  return getLaunchParam('token') || getPythonUrlParam('token')
}

/** Puts a new login token in place of the one that the page was opened with. */
export function replaceLaunchToken(token: string): void {
  const address = location.href.replace(/([?&@]token=)[^&@#]*/g, `$1${encodeURIComponent(token)}`)
  history.replaceState(history.state, '', address)
}
