/*
 * Plays whole runs of the device check on plain state, without a page or real devices. Runs start
 * with newTest and are driven by listen, endStep and nextStep; the rows and the closing text are
 * then read from the same run. The network is judged apart from the run, by its speeds, and the
 * processor sums are checked on made-up core times.
 */
import { expect, test } from 'vitest'
import {
  endStep,
  listen,
  megabytes,
  newTest,
  nextStep,
  resultRows,
  resultText,
  tints,
  tryAgain,
} from './check-steps'
import { cpuUse } from './computer-state'

const speeds = (download: number, upload = 2000) => ({ download, upload, received: 0, firstByte: 0 })

/** Listens to these levels, and to silence before them, for as long as the step does. */
function heard(...levels: number[]) {
  const run = newTest()
  // Twenty-one levels at 5 percent each bring the progress to 105, so the 22nd call judges without
  // taking its level. The 100 handed to it would otherwise pass every microphone.
  const samples = [...Array(21 - levels.length).fill(0), ...levels]
  let ticks = 0
  while (listen(run, samples[ticks++] ?? 100));
  return { run, ticks }
}

test('the loudest of 21 samples decides about the microphone', () => {
  expect(heard(10).run.ended).toMatchObject({
    is_ok: false,
    msg: '麦克风异常！',
    guide: '请尝试插拔耳机，再对麦克风持续大声说话',
  })
  const { run, ticks } = heard(11)
  expect([ticks, run.samples.length, run.ended?.msg]).toEqual([22, 21, '麦克风正常'])
})

const yes = true
const no = false
test.each([
  ['all is well', [yes, yes, yes], 512, [3, 3, 3, 3], '正常', '你的设备可以正常上课使用！'],
  [
    'a slow network alone changes no word',
    [yes, yes, yes],
    255,
    [3, 3, 3, 2],
    '很慢',
    '你的设备可以正常上课使用！',
  ],
  [
    'failed steps are passed over and stay failed',
    [no, yes, no],
    256,
    [3, 2, 2, 3],
    '一般',
    '麦克风不可用，扬声器不可用，无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间，电话： 400',
  ],
  [
    'the camera fails',
    [yes, no, yes],
    511,
    [2, 3, 3, 3],
    '一般',
    '摄像头不可用，无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间，电话： 400',
  ],
])('%s', (_, answers, download, statuses, word, text) => {
  const run = newTest()
  for (const passed of answers) {
    endStep(run, passed)
    nextStep(run)
  }
  // The rows put the camera first, then speaker and microphone, unlike the steps. The network's
  // own step is still running here, so a slow download fails its row but is never named in the
  // text.
  const rows = resultRows(run, speeds(download), true)
  expect(rows.map(({ status }) => status)).toEqual([...statuses, 3])
  expect(rows[3]).toMatchObject({
    content: word,
    others: [`下载网速：${download}KB/s`, '上传网速：2000KB/s'],
  })
  expect(resultText(run, '400')).toBe(text)
})

test('the processors are busy with everything but waiting', () => {
  const core = (user: number, idle: number) => ({ user, nice: 1, sys: user, idle, irq: 0 })
  // Each core gains 90: the first 10 user, 10 sys and 70 idle, the second 90 idle. Of the 180 in
  // all, 160 were idle, which leaves 20 used.
  const use = cpuUse([core(100, 1000), core(50, 1000)], [core(110, 1070), core(50, 1090)])
  expect(use).toEqual({ used: 20, total: 180 })
})

test('a step that is tried again starts anew', () => {
  const { run } = heard(3)
  tryAgain(run)
  expect(run).toEqual(newTest())
})

test.each([
  [500, '0.49M/s', { red: false, amber: true }],
  [0, '0.00M/s', { red: false, amber: false }],
  [256, '0.25M/s', { red: true, amber: false }],
  [512, '0.50M/s', { red: false, amber: false }],
])('%s KB/s shows as %s', (speed, text, colours) => {
  expect(megabytes(speed)).toBe(text)
  expect(tints(speeds(speed))).toEqual(colours)
})
