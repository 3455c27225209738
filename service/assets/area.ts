import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import { ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { blankCostume, shortSound } from './built-in'

declare module '../core/control' {
  interface AreaControls {
    assets: AssetControl
  }
}

export interface AssetControl {
  /** Puts a file into the asset folder: a costume, a sound or a project. Answers its path on the service. */
  put(name: string, data: Uint8Array | string): string
}

const builtIn: Record<string, () => Uint8Array | string> = {
  'cd21514d0531fdffb22204e0ec5ed84a.svg': () => blankCostume,
  '83a9787d4cb6f3b7632b4ddfebf74367.wav': shortSound,
}

const mediaTypes: Record<string, string> = {
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
  '.json': 'application/json',
}

const plainName = /^[\p{L}\p{N}_-][\p{L}\p{N}._-]*$/u

/** The content host of the block IDE: files by name, open to everybody. */
export const assets: Area = {
  name: 'assets',
  register({ app, store, control }) {
    const folder = join(store.folder, 'assets')
    control.areas.assets = {
      put(name, data) {
        if (!plainName.test(name)) throw new Error(`Not a file name: ${name}`)
        mkdirSync(folder, { recursive: true })
        writeFileSync(join(folder, name), data)
        return `/assets/${encodeURIComponent(name)}`
      },
    }
    const names = () => [...Object.keys(builtIn), ...(existsSync(folder) ? readdirSync(folder) : [])]
    const ofKind = (kind: string) => names().filter(name => mediaTypes[extname(name)]?.startsWith(`${kind}/`))
    // What clients need not upload again. The second path of each is that of the development host.
    for (const path of ['remote_audio_index', 'audios'])
      app.get(`/ide/api/${path}.json`, () => ofKind('audio'))
    for (const path of ['remote_image_index', 'images'])
      app.get(`/ide/api/${path}.json`, () => ofKind('image'))
    app.get<{ Params: { name: string } }>('/assets/:name', async (request, reply) => {
      const { name } = request.params
      const file = join(folder, name)
      const known = plainName.test(name)
      if (!known || !(existsSync(file) || Object.hasOwn(builtIn, name))) {
        throw new ServiceError(404, '文件不存在')
      }
      // An SVG that is opened by itself runs no script of its own.
      reply.header('content-security-policy', 'sandbox')
      reply.type(mediaTypes[extname(name)] ?? 'application/octet-stream')
      return existsSync(file) ? readFileSync(file) : Buffer.from(builtIn[name]!())
    })
  },
}
