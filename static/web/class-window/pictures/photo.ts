import { blob2base64 } from '#common/data-address'
import { fetchFile } from '#common/fetch-file'
import { inTurn } from '#common/in-turn'
import { hasRelay, relayed } from '#common/relay'

/**
 * The address of a classmate's picture, which shows as a photo or not at all: a drawing could keep the page busy for
 * minutes. Under this type browsers show none, and find out by themselves which kind of photo it is.
 */
export const photoOf = (picture: Blob): Promise<string> =>
  blob2base64(new Blob([picture], { type: 'image/png' }))

/** After so many milliseconds without anything of the picture its connection counts as one that has died in silence. */
const silence = 10_000

function accept({ ok, statusText }: Response): void {
  if (!ok) throw new Error(statusText)
}

export async function fetchPhoto(address: string): Promise<string> {
  try {
    return await photoOf(new Blob([await fetchFile(relayed(address), silence, accept)]))
  } catch (failure) {
    // On the web site a storage may let pages show its files, but not read them.
    if (hasRelay() || !(failure instanceof TypeError)) throw failure
    return address
  }
}

/**
 * Runs what fetches one of many. They come by the connections that the page has for everything else, and on a slow line
 * would take all of them.
 */
export const photoInTurn = inTurn()
