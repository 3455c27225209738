import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { MultipartFile } from '@fastify/multipart'
import { ServiceError } from '../core/replies'
import type { AreaContext } from '../core/service'

const jpegStart = Buffer.from([0xff, 0xd8, 0xff])

/** Pictures of the students: uploaded as JPEG, each under a new address, since browsers keep what they have seen. */
export function registerAvatars({ app, store, student }: AreaContext): void {
  const folder = join(store.folder, 'avatars')

  app.post<{ Body: { file?: MultipartFile } }>('/scratch-server/student/upload', async request => {
    student(request)
    const picture = await request.body.file?.toBuffer()
    if (!picture?.subarray(0, 3).equals(jpegStart)) throw new ServiceError(400, '图片格式不正确')
    const name = `${randomBytes(12).toString('hex')}.jpg`
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, name), picture)
    return { access_url: `http://${request.headers.host}/avatars/${name}` }
  })

  app.get<{ Params: { name: string } }>('/avatars/:name', async (request, reply) => {
    const file = join(folder, request.params.name)
    if (!/^[\da-f]+\.jpg$/.test(request.params.name) || !existsSync(file)) return reply.code(404).send()
    return reply.type('image/jpeg').send(await readFile(file))
  })
}
