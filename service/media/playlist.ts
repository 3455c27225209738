/** Seconds from one whole picture of a film to the next. */
const partLength = 2

interface FilmParts {
  /** Bytes of what every part needs first. */
  head: number
  parts: Buffer[]
}

/** Cuts a film where its whole pictures are: a part is what begins with the box "moof". */
export function filmParts(film: Buffer): FilmParts {
  let head = 0
  const starts: number[] = []
  const ends: number[] = []
  for (let at = 0; at < film.length; at += film.readUInt32BE(at)) {
    const kind = film.toString('latin1', at + 4, at + 8)
    const end = at + film.readUInt32BE(at)
    if (kind === 'moov') head = end
    if (kind === 'moof') starts.push(at)
    if (kind === 'mdat') ends.push(end)
  }
  return { head, parts: starts.map((start, index) => film.subarray(start, ends[index])) }
}

/** The list by which players load a film part by part. The parts are files of their own, as those of a real lesson. */
export function playlist({ head, parts }: FilmParts): string {
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:7',
    `#EXT-X-TARGETDURATION:${partLength}`,
    '#EXT-X-PLAYLIST-TYPE:VOD',
    `#EXT-X-MAP:URI="lesson.mp4",BYTERANGE="${head}@0"`,
    ...parts.flatMap((_, index) => [`#EXTINF:${partLength}.000,`, `lesson-${index}.ts`]),
    '#EXT-X-ENDLIST\n',
  ].join('\n')
}
