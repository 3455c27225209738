/*
 * Serves the lesson films over HTTP: whole, in byte ranges, or as a playlist with its parts. A
 * student first asks for the address, which `filmAddress` picks by the title of the lesson, and
 * the player then fetches from there. The file, playlist and part routes get their bytes through
 * `load`, which keeps decoded films in memory.
 */
import type { FastifyReply, FastifyRequest } from 'fastify'
import { byteRange } from '#common/byte-range'
import { ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { filmAddress } from './covers'
import { filmParts, playlist } from './playlist'

declare module '../core/shared-records' {
  interface SharedRecords {
    /** A recorded lesson. Its title says what the film shows. */
    film: { id: number }
  }
}

const files = import.meta.glob<string>('./films/*.mp4', { query: '?inline', import: 'default' })
/**
 * Holds promises instead of buffers, so that requests arriving while a film is still being read
 * share one decoding.
 */
const loaded = new Map<string, Promise<Buffer>>()

function load(name: string): Promise<Buffer> {
  // The name comes from the address, but only names that the glob found are keys here. Others end
  // in a 404.
  const file = files[`./films/${name}.mp4`]
  if (!file) throw new ServiceError(404, '没有找到这个视频')
  // The film arrives as a data URL, of which only what follows the comma is base64:
  // 'data:video/mp4;base64,AAAA' gives 'AAAA'.
  const film =
    loaded.get(name) ?? file().then(inline => Buffer.from(inline.slice(inline.indexOf(',') + 1), 'base64'))
  loaded.set(name, film)
  return film
}

/** The films of the recorded lessons, each as a file and as a playlist of its parts. */
export const media: Area = {
  name: 'media',
  register({ app, fields, student }) {
    app.get<{ Querystring: { video_id?: string } }>('/scratch-server/student/video_url', async request => {
      student(request)
      const { title = '' } = fields.of('film', { id: Number(request.query.video_id) }) as { title?: string }
      const address = `http://${request.headers.host}${filmAddress(title)}`
      return { video_url: address, video_hls: address.replace(/mp4$/, 'm3u8') }
    })

    type Request = FastifyRequest<{ Params: { film?: string; part?: string } }>
    // Addresses without a film in them, `/media/lesson.mp4` and the device check, get the meadow.
    const filmOf = ({ params }: Request) => load(params.film ?? 'meadow')

    async function sendFile(request: Request, reply: FastifyReply) {
      const content = await filmOf(request)
      const range = byteRange(request.headers.range, content.length)
      reply.type('video/mp4').header('accept-ranges', 'bytes')
      if (range === 'outside')
        return reply.code(416).header('content-range', `bytes */${content.length}`).send()
      if (!range) return reply.send(content)
      // `end` is the last byte itself, hence the `end + 1`: bytes 0 to 99 of 1000 are `subarray(0,
      // 100)`, announced as 'bytes 0-99/1000'.
      const { start, end } = range
      return reply
        .code(206)
        .header('content-range', `bytes ${start}-${end}/${content.length}`)
        .send(content.subarray(start, end + 1))
    }

    for (const folder of ['/media', '/media/:film']) {
      app.get(`${folder}/lesson.mp4`, sendFile)
      app.get(`${folder}/lesson.m3u8`, async (request: Request, reply) =>
        reply.type('application/vnd.apple.mpegurl').send(playlist(filmParts(await filmOf(request)))),
      )
      app.get(`${folder}/lesson-:part.ts`, async (request: Request, reply) => {
        // A part that is no number becomes NaN, finds nothing and ends in the same 404 as one past
        // the last.
        const part = filmParts(await filmOf(request)).parts[Number(request.params.part)]
        if (!part) throw new ServiceError(404, '没有找到这个视频')
        return reply.type('video/mp4').header('cache-control', 'max-age=86400').send(part)
      })
    }
    // What a device check plays when its own film fails.
    app.get('/misc/device_info_test.mp4', sendFile)
  },
}
