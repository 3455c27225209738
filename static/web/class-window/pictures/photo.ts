import { blob2base64 } from '#common/data-address'
import { hasRelay, relayed } from '#common/relay'

/**
 * The address of a classmate's picture, which shows as a photo or not at all: a drawing could keep the page busy for
 * minutes. Under this type browsers show none, and find out by themselves which kind of photo it is.
 */
export const photoOf = (picture: Blob): Promise<string> =>
  blob2base64(new Blob([picture], { type: 'image/png' }))

export async function fetchPhoto(address: string): Promise<string> {
  const reply = await fetch(relayed(address)).catch(failure => {
    // On the web site a storage may let pages show its files, but not read them.
    if (hasRelay()) throw failure
  })
  if (!reply) return address
  if (!reply.ok) throw new Error(reply.statusText)
  return photoOf(await reply.blob())
}
