import { zipSync } from 'fflate'

onmessage = ({ data: { members, level } }) => {
  const bytes = zipSync(members, { level })
  postMessage(bytes, { transfer: [bytes.buffer] })
}
