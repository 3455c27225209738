/*
 * Checks which engine switches depend on the settings and which are there in both cases.
 */
import { expect, test } from 'vitest'
import { engineSwitches } from './engine-switches'

// Only an explicit true counts: empty settings still switch accelerated decoding off.
test.for([
  [{}, ['--disable-accelerated-video-decode']],
  [{ acceleratedVideoDecode: true, disableHardware: true }, ['--disable-gpu']],
] as const)('switches for %o', ([settings, expected]) => {
  const switches = engineSwitches(settings, 'win32', 'C:/app/static')
  expect(switches.filter(name => name.startsWith('--disable'))).toEqual(expected)
  expect(switches).toContain('--ppapi-flash-path=C:/app/static/lib/flash/pepflashplayer32_29_0_0_140.dll')
  expect(switches).toContain('--autoplay-policy=no-user-gesture-required')
})
