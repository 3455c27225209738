import type { Area } from '../core/service'
import { mapApi } from './script'

export interface MapPlace {
  longitude: number
  latitude: number
  address: string
}

declare module '../core/control' {
  interface AreaControls {
    /** Where every computer is. */
    map: { place: MapPlace }
  }
}

/** Stands in for the map service: a page's script for it, which finds the computer where the control says. */
export const map: Area = {
  name: 'map',
  register({ app, control }) {
    control.areas.map = { place: { longitude: 116.397, latitude: 39.909, address: '北京市东城区天安门广场' } }

    app.get<{ Querystring: { callback?: string } }>('/map/maps', async (request, reply) => {
      const { callback = '' } = request.query
      reply.type('text/javascript; charset=utf-8')
      const start = /^\w+$/.test(callback) ? `;window.${callback}?.()` : ''
      return `(${mapApi})(${JSON.stringify(`http://${request.headers.host}/map/place`)})${start}`
    })

    app.get('/map/place', async (_request, reply) => {
      reply.header('access-control-allow-origin', '*')
      return control.areas.map.place
    })
  },
}
