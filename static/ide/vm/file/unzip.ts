const inflate = async (bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> => {
  const plain = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
  return new Uint8Array(await new Response(plain).arrayBuffer())
}

/** The members of an archive. What is not compressed stays where it lies: copies of a large work take long. */
export async function unzipMembers(
  archive: Uint8Array<ArrayBuffer>,
): Promise<Map<string, Uint8Array<ArrayBuffer>>> {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.byteLength)
  const half = (at: number) => view.getUint16(at, true)
  const whole = (at: number) => view.getUint32(at, true)
  const piece = (at: number, size: number) => {
    if (at + size > archive.length) throw new Error('the archive is not complete')
    return archive.subarray(at, at + size)
  }
  let end = archive.length - 22
  // A remark may follow the end of the directory.
  while (end >= 0 && whole(end) !== 0x06054b50) end--
  if (end < 0) throw new Error('the archive has no end')

  const members: [string, Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>][] = []
  let entry = whole(end + 16)
  for (let left = half(end + 10); left > 0; left--) {
    const name = new TextDecoder().decode(piece(entry + 46, half(entry + 28)))
    const place = whole(entry + 42)
    const content = piece(place + 30 + half(place + 26) + half(place + 28), whole(entry + 20))
    members.push([name, half(entry + 10) === 0 ? content : inflate(content)])
    entry += 46 + half(entry + 28) + half(entry + 30) + half(entry + 32)
  }
  return new Map(await Promise.all(members.map(async ([name, content]) => [name, await content] as const)))
}
