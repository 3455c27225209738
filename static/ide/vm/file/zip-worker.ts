import { type Zippable, zipSync } from 'fflate'

const members: Zippable = {}
/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i

/** Takes the files some at a time, and packs them when it is told the level of compression. */
addEventListener('message', ({ data: { files, level } }) => {
  if (level === undefined) {
    for (const [name, data] of files as [string, Uint8Array][])
      members[name] = compressed.test(name) ? [data, { level: 0 }] : data
    postMessage(null)
    return
  }
  const bytes = zipSync(members, { level })
  postMessage(bytes, { transfer: [bytes.buffer] })
})
