import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import files from '@fastify/static'
import { UpgradeKind } from '#common/school/upgrade'
import { isNewerVersion } from '#common/versions'
import { ok } from '../core/replies'
import type { Area } from '../core/service'

export interface UpdateControl {
  /** Packages lie here as `tavomi-VERSION-SYSTEM.zip`, page packages below `updatePackets/`, installers below `installers/`. */
  folder: string
  /** What is answered while a newer package is there. */
  upgrade: number
}

declare module '../core/control' {
  interface AreaControls {
    update: UpdateControl
  }
}

interface UpgradeRequest {
  /** 2 is macOS, 3 Windows. Linux has no code of its own: it says its name as well. */
  platform?: number
  system?: string
  version?: string
}

const systemOf = ({ platform, system }: UpgradeRequest) =>
  platform === 2 ? 'darwin' : system === 'linux' ? system : 'win32'

/** The ends of the installers' names, by the names of the systems on the school's web pages. */
const installers: Record<string, string> = { WIN32: '.exe', MAC: '-macos.zip' }

/** The update feed: every package lies at its first address and at a spare one. */
export const update: Area = {
  name: 'update',
  register({ app, store, control, student }) {
    const folder = join(store.folder, 'packages')
    const state: UpdateControl = { folder, upgrade: UpgradeKind.canAvailable }
    control.areas.update = state
    mkdirSync(folder, { recursive: true })

    /** The newest version whose file has this end. */
    function newest(place: string, end: string): string | undefined {
      if (!existsSync(place)) return undefined
      const versions = readdirSync(place)
        .filter(name => name.startsWith('tavomi-') && name.endsWith(end))
        .map(name => name.slice('tavomi-'.length, -end.length))
        .filter(version => /^\d+(\.\d+)*$/.test(version))
      return versions.sort((a, b) => (isNewerVersion(a, b) ? -1 : 1))[0]
    }

    app.post<{ Body: UpgradeRequest }>('/student/student/check_upgrade', async request => {
      student(request)
      const { body, headers } = request
      const end = `-${systemOf(body)}.zip`
      const version = newest(folder, end)
      if (!version) return ok({ upgrade: UpgradeKind.notAvailable })
      const name = `tavomi-${version}${end}`
      const file = join(folder, name)
      return ok({
        upgrade: isNewerVersion(version, body.version ?? '') ? state.upgrade : UpgradeKind.notAvailable,
        // A damaged installation is repaired from the same record, so it comes with every answer.
        new_version_info: {
          version,
          sha512: createHash('sha512').update(readFileSync(file)).digest('base64'),
          size: statSync(file).size,
          resource_url: name,
          remain_url: `http://${headers.host}/mirror/ide/package/${name}`,
          create_time: statSync(file).mtime.toISOString(),
        },
      })
    })

    // For students who don't have the client yet.
    app.get<{ Querystring: { platform?: string } }>(
      '/scratch-server/student/softwares::latest',
      async ({ headers, query }) => {
        const end = installers[query.platform ?? '']
        const version = end && newest(join(folder, 'installers'), end)
        if (!version) return { software: null }
        return {
          software: { resource_url: `http://${headers.host}/ide/package/installers/tavomi-${version}${end}` },
        }
      },
    )

    app.register(async scope => {
      await scope.register(files, {
        root: folder,
        serve: false,
        decorateReply: !scope.hasReplyDecorator('sendFile'),
      })
      for (const base of ['/ide/package', '/mirror/ide/package'])
        scope.get<{ Params: { '*': string } }>(`${base}/*`, (request, reply) => {
          if (!existsSync(join(folder, request.params['*']))) return reply.code(404).send()
          return reply.sendFile(request.params['*'], folder)
        })
    })
  },
}
