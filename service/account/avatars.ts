import { join } from 'node:path'
import type { MultipartFile } from '@fastify/multipart'
import { ServiceError } from '../core/replies'
import type { AreaContext } from '../core/service'
import { UploadedFiles } from '../core/uploaded-files'

const addressOf = (host: string | undefined, name: string) => `http://${host}/avatars/${name}`

/** Whether an upload has answered it: any other picture could be a drawing that holds up the pages of classmates. */
export const isAvatar = (address: string, host: string | undefined): boolean =>
  /^[\da-f]{24}\.jpg$/.test(address.slice(-28)) && address === addressOf(host, address.slice(-28))

const jpegStart = Buffer.from([0xff, 0xd8, 0xff])

/** Pictures of the students, which are uploaded as JPEG. */
export function registerAvatars({ app, store, student }: AreaContext): void {
  const files = new UploadedFiles(join(store.folder, 'avatars'))

  app.post<{ Body: { file?: MultipartFile } }>('/scratch-server/student/upload', async request => {
    student(request)
    const picture = await request.body.file?.toBuffer()
    if (!picture?.subarray(0, 3).equals(jpegStart)) throw new ServiceError(400, '图片格式不正确')
    return { access_url: addressOf(request.headers.host, files.keep(picture, '.jpg')) }
  })

  app.get<{ Params: { name: string } }>('/avatars/:name', async (request, reply) => {
    const picture = await files.read(request.params.name)
    return picture ? reply.type('image/jpeg').send(picture) : reply.code(404).send()
  })
}
