import { ok } from '../core/replies'
import type { Area } from '../core/service'

/** What a device check in class has found, as the class client reports it. */
type DeviceRecord = Record<string, unknown>

declare module '../core/control' {
  interface AreaControls {
    classDuties: {
      /** Seconds until a class window reports again. */
      interval: number
      /** Heartbeats, oldest first. */
      beats: { student: number; version: number; roomId: number | null; at: number }[]
      /** Results of device checks, oldest first: those that only inform, and those that are kept. */
      reports: DeviceRecord[]
      records: { student: number; course_id: number; device_info: DeviceRecord }[]
    }
  }
}

/** What class windows report on their own. */
export const classDuties: Area = {
  name: 'class-duties',
  register({ app, store, control, fields, now, student }) {
    const kept = store.table<{ devices: Record<number, DeviceRecord> }>('class-duties', () => ({
      devices: {},
    }))
    const duties: typeof control.areas.classDuties = { interval: 30, beats: [], reports: [], records: [] }
    control.areas.classDuties = duties

    fields.add('profile', ({ id }) => kept.devices[id] && { fixture: { device_info: kept.devices[id] } })

    app.post<{ Body: { version: number; roomId?: number | null } }>(
      '/inclass/student/heartBeat',
      async request => {
        const { version, roomId = null } = request.body
        duties.beats.push({ student: student(request), version, roomId, at: now() })
        duties.beats.splice(0, duties.beats.length - 100)
        return ok({ interval: duties.interval, statusVersion: 0, version: version + 1 })
      },
    )
    app.get('/student/student/ping', async () => ok({}))

    app.post<{ Body: DeviceRecord }>('/inclass/student/saveDeviceStatus_n', async request => {
      student(request)
      const { token, ...report } = request.body
      if (control.keepsRequests) duties.reports.push(report)
      return ok({})
    })
    app.post<{ Body: { user_device_info: { course_id: number; device_info: DeviceRecord } } }>(
      '/scratch-server/student/user_device_infos',
      async request => {
        const id = student(request)
        const { course_id, device_info } = request.body.user_device_info
        if (control.keepsRequests) duties.records.push({ student: id, course_id, device_info })
        kept.devices[id] = device_info
        store.changed('class-duties')
        return {}
      },
    )
  },
}
