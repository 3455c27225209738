import { zipSync } from 'fflate'

const members: Record<string, Uint8Array> = {}

/** Takes the files one by one, and packs them when it is told the level of compression. */
addEventListener('message', ({ data: { name, data, level } }) => {
  if (level === undefined) {
    members[name] = data
    postMessage(null)
    return
  }
  const bytes = zipSync(members, { level })
  postMessage(bytes, { transfer: [bytes.buffer] })
})
