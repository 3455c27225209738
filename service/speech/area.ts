import { ok, ServiceError } from '../core/replies'
import type { Area } from '../core/service'

declare module '../core/control' {
  interface AreaControls {
    /**
     * What every recording that is not silent is taken for, and for which digits in the device check; without these,
     * for those that the child was to read.
     */
    speech: { text: string; digits?: string }
  }
}

const headerSize = 44
/** Samples go up to 32,768. */
const silence = 300

/** Stands in for speech recognition, which one machine alone does not have. */
export const speech: Area = {
  name: 'speech',
  register({ app, control, student }) {
    control.areas.speech = { text: '你好' }

    for (const base of ['/scratch-server/student', '/student'])
      app.post<{ Body: { audio?: string } }>(`${base}/xfyun`, async request => {
        student(request)
        const recording = recordingOf(request.body.audio)
        return ok(isSilent(recording) ? '' : control.areas.speech.text)
      })

    app.post<{ Body: { voice?: string; expected?: string } }>(
      '/nest-server/thirdParty/sentenceRecognition',
      async request => {
        student(request)
        const { voice, expected = '' } = request.body
        const recording = recordingOf(voice)
        return ok({ Result: isSilent(recording) ? '' : (control.areas.speech.digits ?? expected) })
      },
    )
  },
}

function recordingOf(text = ''): Buffer {
  const recording = Buffer.from(text, 'base64')
  if (recording.subarray(0, 4).toString() !== 'RIFF') throw new ServiceError(400, '录音格式不正确')
  return recording
}

function isSilent(wav: Buffer): boolean {
  for (let at = headerSize; at + 1 < wav.length; at += 2)
    if (Math.abs(wav.readInt16LE(at)) > silence) return false
  return true
}
