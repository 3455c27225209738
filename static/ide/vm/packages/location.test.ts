import { afterEach, expect, test, vi } from 'vitest'
import { addScript, preparePage } from '../test-kit/run'
import { type Block, field } from '../test-kit/script'
import { smallProject } from '../test-kit/stage-and-sprite'

preparePage()
afterEach(() => void vi.unstubAllGlobals())

const asked = vi.fn()

/** A map on which a degree is a thousand metres long, and finds the computer unless told otherwise. */
function withMap(status = 'complete') {
  const result = { position: { lng: 116, lat: 40 }, formattedAddress: '北京' }
  vi.stubGlobal('supportAMap', true)
  vi.stubGlobal('AMap', {
    plugin: (_name: string, loaded: () => void) => loaded(),
    Geolocation: class {
      getCurrentPosition(done: (status: string, found: object) => void) {
        asked()
        setTimeout(() => done(status, result), 100)
      }
    },
    Pixel: class {},
    GeometryUtil: {
      distance: (one: number[], other: number[]) =>
        1000 * Math.hypot(one[0]! - other[0]!, one[1]! - other[1]!),
    },
  })
}

const setPoint = (X: number | string = 100, Y: number | string = '10'): Block => [
  'location_set_point',
  { LONGITUDE: 116, LATITUDE: 40, X, Y },
]
const setScale = (scale: string): Block => ['location_setscale', { scale: field(scale) }]
const info = (name: string): Block => ['location_getlocationinfo', { info: field(name) }]
const convert = (location: number, menu: string): Block => [
  'location_inputtransformation',
  { location, menu: field(menu) },
]
const say = (MESSAGE: Block | string): Block => ['looks_say', { MESSAGE }]

test.for<[string, Block[], string]>([
  ['nothing known yet', [say(info('longitude'))], ''],
  ['no point', [setScale('scale2'), say(convert(117, 'longitudex'))], '0'],
  ['no scale', [setPoint(), say(convert(117, 'longitudex'))], '0'],
  ['the point itself', [setScale('scale2'), setPoint(), say(convert(116, 'longitudex'))], '100'],
  ['east', [setScale('scale2'), setPoint(), say(convert(116.5, 'longitudex'))], '600'],
  ['west', [setScale('scale3'), setPoint(), say(convert(115.5, 'longitudex'))], '50'],
  ['north, from a text', [setScale('scale1'), setPoint(), say(convert(41, 'latitudey'))], '2010'],
  [
    "the sprite's own place before it is known",
    [setScale('scale2'), ['location_setpoint'], say(convert(117, 'longitudex'))],
    '0',
  ],
])('places on the stage: %s', ([, program, said]) => {
  withMap()
  const { vm, renderer, cat } = smallProject()
  addScript(cat, [['event_whenflagclicked'], ...program])
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  expect([...renderer.texts.values()].join()).toBe(said)
  vm.stopAll()
})

test.for([
  ['complete', '北京'],
  ['error', '找不到'],
  ['no map', '找不到'],
])('looking for the computer: %s', ([status, said]) => {
  if (status !== 'no map') withMap(status)
  const { vm, runtime, renderer, cat } = smallProject()
  const start = addScript(cat, [['event_whenflagclicked'], ['location_startlocation']])
  addScript(cat, [['location_whenlocationsuc'], say(info('address'))])
  addScript(cat, [['location_whenlocationerr'], say('找不到')])
  // A click on the script finds the place, but no hat starts.
  runtime.toggleScript(start, { stackClick: true })
  vi.advanceTimersByTime(300)
  expect([...renderer.texts.values()]).toEqual([])
  vm.greenFlag()
  vi.advanceTimersByTime(300)
  expect([...renderer.texts.values()]).toEqual([said])
  vm.stopAll()
  expect(runtime._scratchLocation).toMatchObject({ address: '', longitude: '', scale: 0 })
})

test('a program that looks without a pause has ten answers coming at most', () => {
  withMap()
  const { vm, cat } = smallProject()
  const look: Block = ['location_startlocation']
  addScript(cat, [['event_whenflagclicked'], ...Array.from({ length: 30 }, () => look)])
  for (const _ of ['a run', 'the next one, after the answers']) {
    asked.mockClear()
    vm.greenFlag()
    vi.advanceTimersByTime(300)
    expect(asked).toHaveBeenCalledTimes(10)
  }
  vm.stopAll()
})
