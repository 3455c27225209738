import { randomBytes } from 'node:crypto'
import { downloadSize } from '#common/device-check/speed'
import { ok } from '../core/replies'
import type { Area } from '../core/service'

interface EquipmentRecord {
  student: number
  [field: string]: unknown
}

declare module '../core/control' {
  interface AreaControls {
    /** Results of device checks, oldest first. */
    equipment: { records: EquipmentRecord[] }
  }
}

/** Takes the results of device checks, and serves the large file that measures the network. */
export const equipment: Area = {
  name: 'equipment',
  register({ app, store, control, student }) {
    const tables = store.table<{ records: EquipmentRecord[] }>('equipment', () => ({ records: [] }))
    control.areas.equipment = tables

    app.post<{ Body: Record<string, unknown> }>(
      '/nest-server/equipment/insertUserEquipment',
      async request => {
        const { token, ...fields } = request.body
        tables.records.push({ ...fields, student: student(request) })
        store.changed('equipment')
        return ok({})
      },
    )

    let archive: Buffer | undefined
    app.get('/speedtest.zip', (_request, reply) => {
      // Nothing on the way can make random bytes smaller.
      archive ??= randomBytes(downloadSize)
      return reply.type('application/zip').send(archive)
    })
  },
}
