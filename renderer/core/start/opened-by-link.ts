import { parseQuery } from '#common/query'

export interface Opening {
  /** Signs that student in, in place of the one who signed in last. */
  token: string
  isWisdom: boolean
}

/**
 * What the page was opened with. The token is taken out of the address at once, before the router reads it: a reload
 * must not sign an earlier student in again.
 */
function readOpening(): Opening {
  const { token = '', iswisdom } = parseQuery(location.search)
  if (token) {
    const rest = location.search.replace(/^\?/, '').split('&')
    const query = rest.filter(pair => pair.split('=')[0] !== 'token').join('&')
    history.replaceState(history.state, '', `${location.pathname}${query && `?${query}`}${location.hash}`)
  }
  return { token, isWisdom: token !== '' && iswisdom === 'true' }
}

export const opening = readOpening()
