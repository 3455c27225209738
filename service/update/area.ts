import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import files from '@fastify/static'
import { verComparison } from '#common/browser-info'
import { ok } from '../core/replies'
import type { Area } from '../core/service'

/** What the client is told to do about a new version. */
export const upgradeKind = { notAvailable: 0, canAvailable: 1, force: 2, useWeb: 3 } as const

export interface UpdateControl {
  /** Packages lie here as `tavomi-VERSION.zip`, page packages below `updatePackets/`. */
  folder: string
  /** What is answered while a newer package is there. */
  upgrade: number
}

declare module '../core/control' {
  interface AreaControls {
    update: UpdateControl
  }
}

const packageName = /^tavomi-(\d+(?:\.\d+)*)\.zip$/

/** The update feed: every package lies at its first address and at a spare one. */
export const update: Area = {
  name: 'update',
  register({ app, store, control, student }) {
    const folder = join(store.folder, 'packages')
    const state: UpdateControl = { folder, upgrade: upgradeKind.canAvailable }
    control.areas.update = state
    mkdirSync(folder, { recursive: true })

    function newest(): string | undefined {
      const versions = readdirSync(folder).flatMap(name => packageName.exec(name)?.[1] ?? [])
      return versions.sort((a, b) => (verComparison(a, b) ? -1 : 1))[0]
    }

    app.post<{ Body: { version?: string } }>('/student/student/check_upgrade', async request => {
      student(request)
      const { body, headers } = request
      const version = newest()
      if (!version) return ok({ upgrade: upgradeKind.notAvailable })
      const name = `tavomi-${version}.zip`
      const file = join(folder, name)
      return ok({
        upgrade: verComparison(version, body.version ?? '') ? state.upgrade : upgradeKind.notAvailable,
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

    // For students who don't have the client yet; one package serves every system.
    app.get('/scratch-server/student/softwares::latest', async ({ headers }) => {
      const version = newest()
      const resource_url = version && `http://${headers.host}/ide/package/tavomi-${version}.zip`
      return { software: resource_url ? { resource_url } : null }
    })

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
