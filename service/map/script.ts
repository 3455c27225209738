/*
 * mapApi is sent to a page as source text and run there with one address, so its body can use
 * nothing but its own declarations and the browser's globals. It puts an AMap object on window,
 * whose Geolocation asks that address for the place while distance works on coordinates alone.
 */
import type { MapPlace } from './area'

type Point = [longitude: number, latitude: number]

interface Found {
  position: { lng: number; lat: number }
  formattedAddress: string
}

/** Runs in the page, as the map service's own script does. @param address tells where the computer is */
export function mapApi(address: string): void {
  class Geolocation {
    constructor(readonly options: { timeout?: number } = {}) {}

    getCurrentPosition(done: (status: string, result: Found | { message: string }) => void): void {
      // A refused status, unreadable JSON and a timeout all reach done as 'error'. Both handlers
      // sit in one then, so an exception from done('complete') does not call done again.
      fetch(address, { signal: AbortSignal.timeout(this.options.timeout ?? 5000) })
        .then(async answer => {
          if (!answer.ok) throw new Error(`status ${answer.status}`)
          return (await answer.json()) as MapPlace
        })
        .then(
          ({ longitude, latitude, address: formattedAddress }) =>
            done('complete', { position: { lng: longitude, lat: latitude }, formattedAddress }),
          error => done('error', { message: String(error) }),
        )
    }
  }

  /** Metres along a great circle. */
  function distance([longitude, latitude]: Point, [otherLongitude, otherLatitude]: Point): number {
    const radians = (degrees: number) => (degrees * Math.PI) / 180
    const half = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2
    const chord =
      half(otherLatitude - latitude) +
      Math.cos(radians(latitude)) * Math.cos(radians(otherLatitude)) * half(otherLongitude - longitude)
    // Rounding may lift chord above 1 for opposite points, where asin gives NaN. One degree along
    // the equator comes to about 111 319 metres.
    return 2 * 6_378_137 * Math.asin(Math.sqrt(Math.min(1, chord)))
  }

  Object.assign(window, {
    AMap: {
      plugin: (_name: string, loaded: () => void) => loaded(),
      Geolocation,
      Pixel: class {
        constructor(
          readonly x: number,
          readonly y: number,
        ) {}
      },
      GeometryUtil: { distance },
    },
  })
}
