import type { BlockPackage, Hats, Operations } from '../block-package'
import type { DrawableTarget } from '../drawable-target'
import { commandBlock, reporterBlock } from '../engine/code'
import { toNumber } from '../engine/values'
import type { LocationPackage } from '../project-model'
import type { Runtime } from '../runtime'

type Place = [longitude: number, latitude: number]

interface FoundPosition {
  position: { lng: number; lat: number }
  formattedAddress: string
}

/** What we use of the map service's script. */
interface MapApi {
  plugin(name: string, loaded: () => void): void
  Geolocation: new (
    options: object,
  ) => {
    getCurrentPosition(done: (status: string, result: FoundPosition) => void): void
  }
  Pixel: new (x: number, y: number) => object
  GeometryUtil: { distance(one: Place, other: Place): number }
}

/** `supportAMap` is set when the script has come. */
const page = globalThis as { AMap?: MapApi; supportAMap?: boolean }

const scales: Record<string, number> = { scale1: 0.5, scale2: 1, scale3: 10 }

/** A loop asks thousands of times a second, and the browser would soon refuse all that the page asks for, even a save. */
const mostAnswersComing = 10

/** A point of the stage, and the place on earth that it stands for. */
const noPoint = { x: '' as unknown, y: '' as unknown, longitude: '' as unknown, latitude: '' as unknown }

/** Programs find out where the computer is, and bring places on earth to the stage. */
export class LocationBlocks implements BlockPackage, LocationPackage {
  longitude: number | '' = ''
  latitude: number | '' = ''
  address = ''
  /** Metres for a stage unit; 0 until the program has chosen. */
  scale = 0
  position = noPoint
  #answersComing = 0

  constructor(readonly runtime: Runtime) {
    runtime.setLocationObject(this)
  }

  clearLocationInfo(): void {
    this.longitude = ''
    this.latitude = ''
    this.address = ''
    this.scale = 0
    this.position = noPoint
  }

  /** Nobody waits for it: one of the two hats starts when the answer has come. */
  #locate(): void {
    const fail = () => void this.runtime.startHats('location_whenlocationerr')
    const { AMap, supportAMap } = page
    if (!supportAMap || !AMap) {
      fail()
      return
    }
    AMap.plugin('AMap.Geolocation', () => {
      if (this.#answersComing >= mostAnswersComing) return
      const geolocation = new AMap.Geolocation({
        enableHighAccuracy: true,
        timeout: 5000,
        buttonPosition: 'RB',
        buttonOffset: new AMap.Pixel(10, 20),
      })
      this.#answersComing++
      geolocation.getCurrentPosition((status, result) => {
        this.#answersComing--
        if (status !== 'complete') {
          fail()
          return
        }
        this.longitude = result.position.lng
        this.latitude = result.position.lat
        this.address = result.formattedAddress
        this.runtime.startHats('location_whenlocationsuc')
      })
    })
  }

  /** Where a longitude or a latitude lies on the stage. East and north are right and up. */
  #toStage(place: unknown, axis: unknown): number | '' {
    const { longitude, latitude, x, y } = this.position
    if (longitude === '' || latitude === '' || this.scale === 0) return 0
    const wanted = toNumber(place)
    const from: Place = [toNumber(longitude), toNumber(latitude)]
    const shifted = (start: unknown, known: number, to: Place) => {
      const steps = (page.AMap?.GeometryUtil.distance(from, to) ?? 0) / this.scale
      return toNumber(start) + (wanted > known ? steps : -steps)
    }
    if (axis === 'longitudex') return shifted(x, from[0], [wanted, from[1]])
    if (axis === 'latitudey') return shifted(y, from[1], [from[0], wanted])
    return ''
  }

  getPrimitives() {
    return {
      location_startlocation: commandBlock(() => this.#locate()),
      location_getlocationinfo: reporterBlock((_, info) => {
        const { longitude, latitude, address } = this
        return { longitude, latitude, address }[info as 'address'] ?? ''
      }, 'info'),
      location_setscale: commandBlock((_, scale) => {
        this.scale = scales[scale] ?? this.scale
      }, 'scale'),
      location_setpoint: commandBlock(({ x, y }: DrawableTarget) => {
        const { longitude, latitude } = this
        if (longitude !== '' && latitude !== '') this.position = { x, y, longitude, latitude }
      }),
      location_set_point: commandBlock(
        (_, longitude, latitude, x, y) => {
          this.position = { x, y, longitude, latitude }
        },
        'LONGITUDE',
        'LATITUDE',
        'X',
        'Y',
      ),
      location_inputtransformation: reporterBlock(
        (_, place, axis) => this.#toStage(place, axis),
        'location',
        'menu',
      ),
    } satisfies Operations
  }

  getHats() {
    return {
      location_whenlocationsuc: { restartExistingThreads: false },
      location_whenlocationerr: { restartExistingThreads: false },
    } satisfies Hats
  }
}
