import { type Speeds, speedLevel } from '#common/device-check/speed'
import type { IconName } from '#common/ui/icons'

export const StepStatus = { running: 0, waiting: 1, failed: 2, passed: 3 } as const
export type StepStatus = (typeof StepStatus)[keyof typeof StepStatus]

/** Places of the steps. */
export const StepIndex = { microphone: 0, camera: 1, speaker: 2, network: 3 } as const

/** What the panel says when a step has ended. */
export interface StepResult {
  is_ok: boolean
  msg: string
  guide: string
}

/** A line of the result, as the teacher's side gets it. */
export interface ResultRow {
  icon: 'camera' | 'voice' | 'mic' | 'wifi' | 'webgl'
  title: string
  status: StepStatus
  content?: string
  others: string[]
}

/** One run through the test. */
export interface TestRun {
  current: number
  list: { title: string; status: StepStatus }[]
  /** The end of the present step, while it is shown. */
  ended: StepResult | undefined
  /** Levels that the microphone has heard. */
  samples: number[]
  /** Of listening to the microphone, in percent. */
  progress: number
}

export function newTest(): TestRun {
  const { running, waiting } = StepStatus
  return {
    current: 0,
    list: ['麦克风', '摄像头', '扬声器', '网速'].map((title, index) => ({
      title,
      status: index ? waiting : running,
    })),
    ended: undefined,
    samples: [],
    progress: 0,
  }
}

const fine = (msg: string) => ({ is_ok: true, msg, guide: msg })
const fault = (msg: string, guide: string) => ({ is_ok: false, msg, guide })

const ends: [passed: StepResult, failed: StepResult][] = [
  [fine('麦克风正常'), fault('麦克风异常！', '请尝试插拔耳机，再对麦克风持续大声说话')],
  [fine('摄像头正常'), fault('摄像头异常！', '请尝试切换设备或插拔摄像头')],
  [fine('扬声器正常'), fault('扬声器异常！', '请刷新页面')],
]

export function endStep(test: TestRun, passed: boolean): void {
  test.ended = ends[test.current]![passed ? 0 : 1]
  test.list[test.current]!.status = passed ? StepStatus.passed : StepStatus.failed
}

const loudEnough = 10

/** Takes the microphone's level, and judges when it has heard enough. Returns whether it goes on listening. */
export function listen(test: TestRun, level: number): boolean {
  if (test.progress > 100) {
    test.progress = 100
    endStep(test, Math.max(...test.samples) > loudEnough)
    return false
  }
  test.samples.push(level)
  test.progress += 5
  return true
}

export function tryAgain(test: TestRun): void {
  const { list, current } = test
  Object.assign(test, { ended: undefined, samples: [], progress: 0 })
  list[current]!.status = StepStatus.running
}

/** Goes on, also past a step that has failed. */
export function nextStep(test: TestRun): void {
  test.current++
  test.ended = undefined
  test.list[test.current]!.status = StepStatus.running
}

/** Their pictures on the result page. */
export const rowIcons: Record<ResultRow['icon'], IconName> = {
  camera: 'picture',
  voice: 'sound',
  mic: 'microphone',
  wifi: 'wifi',
  webgl: 'works',
}

const levelWords = { 1: '正常', 2: '一般', 3: '很慢' }

/** @param capable system and browser can run the block IDE */
export function resultRows({ list }: TestRun, { download, upload }: Speeds, capable: boolean): ResultRow[] {
  const { microphone, camera, speaker } = StepIndex
  const { passed, failed } = StepStatus
  const level = speedLevel(download)
  return [
    { icon: 'camera', title: '摄像头', status: list[camera]!.status, others: [] },
    { icon: 'voice', title: '音频', status: list[speaker]!.status, others: [] },
    { icon: 'mic', title: '麦克风', status: list[microphone]!.status, others: [] },
    {
      icon: 'wifi',
      title: '网速',
      status: level < 3 ? passed : failed,
      content: levelWords[level],
      others: [`下载网速：${download}KB/s`, `上传网速：${upload}KB/s`],
    },
    { icon: 'webgl', title: 'WebGL', status: capable ? passed : failed, others: [] },
  ]
}

export function resultText({ list }: TestRun, phone: string): string {
  const faults = list
    .filter(({ status }) => status === StepStatus.failed)
    .map(({ title }) => `${title}不可用，`)
  if (!faults.length) return '你的设备可以正常上课使用！'
  const repair = '无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间，电话： '
  return faults.join('') + repair + phone
}

/** A speed as the network step shows it. */
export const megabytes = (speed: number) => `${(speed / 1024).toFixed(2)}M/s`

/** Colours that warn of a slow network; one speed can bring each. */
export function tints({ download, upload }: Speeds): { red: boolean; amber: boolean } {
  const speeds = [download, upload]
  return {
    red: speeds.some(speed => speed > 1 && speed <= 256),
    amber: speeds.some(speed => speed > 256 && speed < 512),
  }
}
