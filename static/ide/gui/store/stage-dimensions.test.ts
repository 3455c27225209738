/*
 * Checks the stage's drawn size and scale for several windows, shapes and display modes. The
 * module under test decides on its compact layout while it loads, so each case sets up the globals
 * first and then imports a fresh copy.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  // Without this the next import would return the loaded module, with the layout choice of the
  // earlier case.
  vi.resetModules()
})

async function dimensionsOn(width: number, height: number) {
  const compact = width >= 768 && width <= 1440
  vi.stubGlobal('navigator', { userAgent: '', platform: '' })
  vi.stubGlobal('matchMedia', () => ({ matches: compact }))
  vi.stubGlobal('window', { innerWidth: width, innerHeight: height })
  return (await import('./stage-dimensions')).getStageDimensions
}

// The first row is limited twice: half of 1080 gives 540 by 720 wide, but a third of the window is
// 640, so the height falls to 480 and the scale is 640 / 960.
test.for([
  [1920, 1080, 'landscape_4_3', false, false, 640, 480, 0.6667],
  [1920, 1080, 'landscape_16_9', false, false, 640, 360, 0.5],
  [1920, 1080, 'portrait', false, false, 582.4, 832, 0.832],
  [1920, 1080, 'landscape_4_3', true, false, 1334.67, 1001, 1.3903],
  [1920, 1080, 'landscape_4_3', true, true, 1437.33, 1078, 1.4972],
  [1920, 1080, 'portrait', true, false, 700.7, 1001, 1.001],
  [1280, 800, 'landscape_4_3', false, false, 426.67, 320, 0.4444],
  [1280, 800, 'portrait', false, false, 396.2, 566, 0.566],
  [1280, 800, 'landscape_4_3', true, false, 990.67, 743, 1.0319],
  [768, 1024, 'landscape_4_3', true, false, 768, 576, 0.8],
  [1920, 1080, 'other', false, false, 0, 0, 0],
  [1920, 1080, 'other', true, false, 0, 1001, 0],
  [1920, 200, 'portrait', false, false, 0, 0, 0],
] as const)('on %d x %d, %s, full %s, player %s', async ([width, height, mode, full, player, ...drawn]) => {
  const stage = (await dimensionsOn(width, height))(mode, full, player)
  const expected = [stage.width, stage.height, stage.scale]
  for (const [index, value] of expected.entries())
    expect(value).toBeCloseTo(drawn[index]!, index === 2 ? 4 : 2)
})
