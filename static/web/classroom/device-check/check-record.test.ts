// @vitest-environment jsdom
import { expect, test } from 'vitest'
import {
  type CheckDeviceStatus,
  deviceCheckResult,
  deviceInfo,
  dueCheck,
  newRecord,
  resultRows,
  verdictOf,
} from './check-record'

const gibibyte = 1024 ** 3

// Force wins even over the same lesson. Without force or first, the same lesson needs no check
// although the devices are not ready.
test.for([
  // force, first, same lesson, ready
  [true, false, true, true, 'whole'],
  [false, true, true, true, 'whole'],
  [false, false, false, false, 'whole'],
  [false, false, false, true, 'network'],
  [false, false, true, false, undefined],
] as const)('force %s, first %s, same lesson %s, ready %s: %s', ([force, first, sameLesson, ready, due]) => {
  expect(dueCheck({ force, first, sameLesson, ready })).toBe(due)
})

/**
 * Passes on every point the verdict looks at: 3.6 GiB rounds to 4, which is enough for level 1.
 * Each case below spoils only what it names.
 */
const passed: CheckDeviceStatus = {
  ...newRecord(),
  mic: 1,
  camera: 1,
  audio: 1,
  network: 600,
  uploadSpeed: 90,
  webgl: 1,
  memory: 3.6 * gibibyte,
}
const repair = '无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间，电话： 110'

// Unknown memory (0) gives level 0, which does not spoil a good verdict; only level 3 does. The
// faults are named in a fixed order, so in the last case memory follows the network.
test.for<[Partial<CheckDeviceStatus>, number, string]>([
  [{}, 1, '你的设备可以正常上课使用！'],
  [{ memory: 0 }, 1, '你的设备可以正常上课使用！'],
  [{ camera: 3, webgl: 3 }, 2, '摄像头不可用，WebGL不可用，但您可以继续使用语音正常上课。'],
  [{ camera: 3, network: 300 }, 2, '摄像头不可用，网速一般，但你仍然可以继续使用语音正常上课。'],
  [{ network: 300 }, 2, '网速一般，但你仍然可以继续使用语音正常上课。'],
  [{ webgl: 3 }, 3, `WebGL不可用，${repair}`],
  [{ mic: 3, network: 100, memory: gibibyte }, 3, `麦克不可用，网速很慢，内存太小，${repair}`],
])('%j: verdict %i, "%s"', ([changes, level, text]) => {
  expect(verdictOf({ ...passed, ...changes }, '110')).toEqual({ level, text })
})

test('the rows of the result page', () => {
  const rows = (changes: Partial<CheckDeviceStatus>) =>
    Object.fromEntries(
      resultRows({ ...passed, ...changes }).map(({ title, level, more }) => [
        title,
        [level, ...more].join(' '),
      ]),
    )
  // Memory is judged by its rounded size but shown with one decimal, hence level 1 beside 3.6G.
  // Only a CPU level other than 1 brings advice.
  expect(rows({ cpu: 70 })).toEqual({
    摄像头: '1',
    音频: '1',
    麦克风: '1',
    网速: '1 下载网速：600KB/s 上传网速：90KB/s',
    WebGL: '1',
    内存: '1 3.6G',
    CPU: '2 建议在上课时关闭电脑底部多余应用，降低CPU使用率',
  })
  // Memory of 0 and a missing CPU value leave their rows out instead of showing them as faults.
  expect(Object.keys(rows({ memory: 0, cpu: undefined }))).toEqual([
    '摄像头',
    '音频',
    '麦克风',
    '网速',
    'WebGL',
  ])
})

test('what is kept comes partly from what was known before', () => {
  const known = {
    mic: 1,
    camera: 3,
    audio: 1,
    network: 700,
    uploadSpeed: 80,
    ua: 'known',
    ping: 20,
    webgl: 1,
    memory: 0,
    summary_level: 2,
    time: 5,
    auto_check_camera: false,
    auto_check_mic: true,
  }
  // The two sources differ on purpose. Camera 3 and network 700 must come from the known values,
  // memory from the check: 3.6 × 1024 = 3686.4, cut to 3686 MiB.
  const info = deviceInfo(known, { ...passed, cpu: 30, cpuModel: 'Abacus' }, 'fine')
  expect(info).toMatchObject({
    summary: 'fine',
    camera: 3,
    network: 700,
    upload_speed: 80,
    auto_check_camera: 3,
    auto_check_mic: 1,
    memory: 3686,
    summary_level: 2,
    cpu: 30,
    cpu_model: 'Abacus',
  })
  // The ua passed in replaces the known one. A camera flag of 3 becomes 0 in the _bol field, a
  // microphone flag of 1 stays 1.
  expect(deviceCheckResult(info, { ua: 'own', roomId: 7, screenPlugIn: 1 })).toMatchObject({
    ua: 'own',
    roomId: 7,
    autoCheckCamera: 3,
    autoCheckCamera_bol: 0,
    autoCheckMic_bol: 1,
    summaryLevel: 2,
  })
})
