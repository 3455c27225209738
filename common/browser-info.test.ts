/*
 * Checks how a user agent is reduced to client, version and system. In the first text `tavomi`
 * wins over `electron` and `Chrome` because it stands leftmost.
 */
import { expect, test } from 'vitest'
import { getBrowserInfo } from './browser-info'

test.for([
  [
    'Mozilla/5.0 (Windows NT 10.0) tavomi/1.27.7 electron/1.27.7 Chrome/120.0 Safari/537.36',
    { browser: '塔沃米优vu', ver: '1.27.7', isElectron: true, system: 'win' },
  ],
  [
    'Mozilla/5.0 (Macintosh) AppleWebKit/605.1.15 Version/13.1 Safari/605.1.15',
    { browser: 'safari', ver: '13.1', isElectron: false, system: 'mac' },
  ],
] as const)('%s', ([userAgent, info]) => expect(getBrowserInfo(userAgent)).toEqual(info))
