import { zipSync } from 'fflate'

addEventListener('message', ({ data: { members, level } }) => {
  const bytes = zipSync(members, { level })
  postMessage(bytes, { transfer: [bytes.buffer] })
})
