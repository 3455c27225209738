import { join } from 'node:path'
import type { MultipartFile } from '@fastify/multipart'
import { ServiceError } from '../core/replies'
import type { AreaContext } from '../core/service'
import { UploadedFiles } from '../core/uploaded-files'

const jpegStart = Buffer.from([0xff, 0xd8, 0xff])

/** Pictures of the students, which are uploaded as JPEG. */
export function registerAvatars({ app, store, student }: AreaContext): void {
  const files = new UploadedFiles(join(store.folder, 'avatars'))

  app.post<{ Body: { file?: MultipartFile } }>('/scratch-server/student/upload', async request => {
    student(request)
    const picture = await request.body.file?.toBuffer()
    if (!picture?.subarray(0, 3).equals(jpegStart)) throw new ServiceError(400, '图片格式不正确')
    return { access_url: `http://${request.headers.host}/avatars/${files.keep(picture, '.jpg')}` }
  })

  app.get<{ Params: { name: string } }>('/avatars/:name', async (request, reply) => {
    const picture = await files.read(request.params.name)
    return picture ? reply.type('image/jpeg').send(picture) : reply.code(404).send()
  })
}
