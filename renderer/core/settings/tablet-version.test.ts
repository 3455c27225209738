/*
 * Checks that version and build join with a dot, with or without a space after the comma.
 */
import { expect, test } from 'vitest'
import { tabletVersion } from './tablet-version'

test.for([
  ['Mozilla/5.0 (iPad) 软件版本:2.3.1, 编译版本号:45, 设备:iPad', '2.3.1.45'],
  ['Mozilla/5.0 (iPad) 软件版本:2.3.1,编译版本号:45', '2.3.1.45'],
  ['Mozilla/5.0 (iPad)', undefined],
])('%s', ([userAgent, version]) => {
  expect(tabletVersion(userAgent)).toBe(version)
})
