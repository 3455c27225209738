import { type Zippable, zipSync } from 'fflate'

const members: Zippable = {}
/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i

/** Takes the files one by one, and packs them when it is told the level of compression. */
addEventListener('message', ({ data: { name, data, level } }) => {
  if (level === undefined) {
    members[name] = compressed.test(name) ? [data, { level: 0 }] : data
    postMessage(null)
    return
  }
  const bytes = zipSync(members, { level })
  postMessage(bytes, { transfer: [bytes.buffer] })
})
