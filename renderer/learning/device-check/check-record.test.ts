// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { type CheckDeviceStatus, newRecord, reportBody, resultRows, verdictOf } from './check-record'

const gibibyte = 1024 ** 3

/**
 * A record that gets the best verdict; each case below overrides only what it is about. The upload
 * speed of 100 is low on purpose: it does not touch the verdict, only the report.
 */
const passed: CheckDeviceStatus = {
  ...newRecord(),
  mic: 1,
  audio: 1,
  cameraStatus: 1,
  camera: true,
  network: 600,
  uploadSpeed: 100,
  webgl: 1,
  memory: 8 * gibibyte,
  pythonRun: 0,
}
/**
 * Both fields have to change together: the verdict reads camera, the result row reads
 * cameraStatus.
 */
const noCamera = { camera: false, cameraStatus: 3 } as const
const repair = '无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间。'

// The cases sit on the limits: 512 KB/s is still fast, 256 average and 255 slow. Memory of 0 means
// not measured and does no harm, 4 GiB still passes, and 2 GiB is too small.
test.for<[Partial<CheckDeviceStatus>, number, string]>([
  [{}, 1, '你的设备可以正常上课使用！'],
  [{ memory: 0, network: 512 }, 1, '你的设备可以正常上课使用！'],
  [{ memory: 4 * gibibyte }, 1, '你的设备可以正常上课使用！'],
  [{ ...noCamera, network: 300 }, 2, '摄像头不可用，网速一般，但您可以继续使用语音正常上课。'],
  [{ mic: 5 }, 2, '麦克不够清晰，请联系顾问老师确认麦克风情况，您可能无法正常上课。'],
  [{ webgl: 3 }, 2, 'WebGL不可用，但你仍然可以继续使用语音正常上课。'],
  [{ memory: 2 * gibibyte, network: 256 }, 2, '网速一般，内存太小，但你仍然可以继续使用语音正常上课。'],
  [{ audio: 3 }, 3, `音响不可用，${repair}`],
  [{ mic: 3, network: 255 }, 3, `麦克不可用，网速很慢，${repair}`],
])('%j: verdict %i, "%s"', ([changes, level, text]) => {
  expect(verdictOf({ ...passed, ...changes })).toEqual({ level, text })
})

/**
 * Joins the word of a row and its further lines, keyed by title, so a row that is left out shows
 * as a missing key.
 */
const wordsOf = (changes: Partial<CheckDeviceStatus>) =>
  Object.fromEntries(
    resultRows({ ...passed, ...changes }).map(({ title, word, more }) => [title, [word, ...more].join(' ')]),
  )

test('the rows of the result page', () => {
  expect(wordsOf({ cpu: 30, videoStatus: 1 })).toEqual({
    摄像头: '正常',
    音频: '正常',
    麦克风: '正常',
    视频: '正常',
    网速: '流畅 下载网速：600KB/s 上传网速：100KB/s',
    WebGL: '正常',
    python: '正常',
    内存: '8.0G 正常',
    CPU: '使用率正常',
  })
  // 4 GiB brings advice in its row, although the verdict above lets it pass.
  const bad = wordsOf({ mic: 5, videoStatus: 3, pythonRun: 2, memory: 4 * gibibyte, cpu: 80, webgl: 3 })
  expect(bad).toMatchObject({
    麦克风: '不清晰（请联系顾问老师确认）',
    视频: '卡顿',
    WebGL: '不可用',
    python: '不可用 请关闭杀毒软件重新安装塔沃米优，再次检测',
    内存: '4.0G 偏小 内存偏小，建议在上课时，关闭其他应用，节省资源消耗',
    CPU: '使用率过高 建议在上课时关闭电脑底部多余应用，降低CPU使用率',
  })
  // Without memory and a Python result those rows go; video and CPU are missing too, as they are
  // still 0 in a new record.
  const inBrowser = wordsOf({ memory: 0, pythonRun: undefined })
  expect(Object.keys(inBrowser)).toEqual(['摄像头', '音频', '麦克风', '网速', 'WebGL'])
})

test('what the school gets', () => {
  const own = { userId: 7, autoCheckMic: true, autoCheckCamera: false, time: 5 }
  // The report takes the bare Base64, so the start of the data address has to go. A ping without
  // an answer stays null.
  const photo = { imgBase64: 'data:image/png;base64,iVBOR', ping: null }
  expect(reportBody({ ...passed, ...photo }, own)).toMatchObject({
    ...own,
    network: false,
    networkPing: null,
    imgBase64: 'iVBOR',
    memory: 8192,
    summaryLevel: 1,
    pythonEnv: true,
  })
  // 257 is the first whole speed that passes, and both directions need it; above, 600 down with
  // 100 up was not enough.
  expect(reportBody({ ...passed, uploadSpeed: 257, network: 257 }, own).network).toBe(true)
})
