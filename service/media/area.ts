import { byteRange } from '#common/byte-range'
import type { Area } from '../core/service'
import playlist from './lesson.m3u8?raw'
import film from './lesson.mp4?inline'

/** The recorded lessons. One short film stands for them all, as a file and as a playlist of its parts. */
export const media: Area = {
  name: 'media',
  register({ app, student }) {
    const content = Buffer.from(film.slice(film.indexOf(',') + 1), 'base64')

    app.get('/scratch-server/student/video_url', async request => {
      student(request)
      const address = `http://${request.headers.host}/media/lesson`
      return { video_url: `${address}.mp4`, video_hls: `${address}.m3u8` }
    })

    // The film's parts are files of their own, as those of a real lesson.
    const parts: Buffer[] = []
    const list = playlist.replaceAll(/#EXT-X-BYTERANGE:(\d+)@(\d+)\nlesson\.mp4/g, (_, size, start) => {
      parts.push(content.subarray(Number(start), Number(start) + Number(size)))
      return `lesson-${parts.length - 1}.ts`
    })
    app.get('/media/lesson.m3u8', (_request, reply) => reply.type('application/vnd.apple.mpegurl').send(list))
    parts.forEach((part, index) => {
      app.get(`/media/lesson-${index}.ts`, (_request, reply) =>
        reply.type('video/mp4').header('cache-control', 'max-age=86400').send(part),
      )
    })

    // The second one is what a device check plays when its own film fails.
    for (const path of ['/media/lesson.mp4', '/misc/device_info_test.mp4'])
      app.get(path, (request, reply) => {
        const range = byteRange(request.headers.range, content.length)
        reply.type('video/mp4').header('accept-ranges', 'bytes')
        if (range === 'outside')
          return reply.code(416).header('content-range', `bytes */${content.length}`).send()
        if (!range) return reply.send(content)
        const { start, end } = range
        return reply
          .code(206)
          .header('content-range', `bytes ${start}-${end}/${content.length}`)
          .send(content.subarray(start, end + 1))
      })
  },
}
