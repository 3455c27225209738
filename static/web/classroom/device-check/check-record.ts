import { clientText } from '#common/browser-info'
import { cpuAdvice, memoryAdvice } from '#common/device-check/advice'
import { cpuLevel } from '#common/device-check/processor'
import { speedLevel } from '#common/device-check/speed'
import { hasWebGl } from '#common/device-check/webgl'
import type { IconName } from '#common/ui/icons'
import type { KnownDevice } from '../media/known-device'

/** 0: not checked, 1: normal, 2: with limits, 3: not usable. */
export type Level = 0 | 1 | 2 | 3

/** What the check has found. */
export interface CheckDeviceStatus {
  mic: Level
  camera: Level
  audio: Level
  video: Level
  /** In percent; missing when the film did not run smoothly. */
  cpu?: number
  cpuModel?: string
  percentCPUUsage?: number
  /** Speeds in KB/s. */
  network: number
  uploadSpeed: number
  webgl: Level
  /** In bytes; 0 where nobody can tell. */
  memory: number
  source: 1
  ua: string
  summary_level: Level
}

/** What starts anew with each check. */
export const checkedAgain = {
  mic: 0,
  camera: 0,
  audio: 0,
  video: 0,
  cpu: 0,
  cpuModel: '',
  percentCPUUsage: 0,
  network: 0,
  uploadSpeed: 0,
} satisfies Partial<CheckDeviceStatus>

export function newRecord(): CheckDeviceStatus {
  return { ...checkedAgain, webgl: 0, memory: 0, source: 1, ua: clientText(), summary_level: 0 }
}

export const levelOf = (passed: boolean): Level => (passed ? 1 : 3)

/** What can be found without the student. */
export async function probeComputer(): Promise<Pick<CheckDeviceStatus, 'webgl' | 'memory'>> {
  const memory = await globalThis.tavomiDesktop?.capabilities.hardware.memory().catch(() => undefined)
  return { webgl: levelOf(hasWebGl()), memory: memory?.total ?? 0 }
}

/** Set once a whole check has been handed in on this computer. */
export const firstKey = 'firstCheckDeviceInClass'

export interface CheckReasons {
  /** The teacher has asked for it. */
  force: boolean
  /** No whole check has been handed in on this computer. */
  first: boolean
  /** The page was only loaded anew. */
  sameLesson: boolean
  /** The last check was good, and the devices are still there. */
  ready: boolean
}

export function dueCheck({ force, first, sameLesson, ready }: CheckReasons): 'whole' | 'network' | undefined {
  if (force || first || (!sameLesson && !ready)) return 'whole'
  return sameLesson ? undefined : 'network'
}

const gibibyte = 1024 ** 3

/** By the rounded size: much of a computer's memory is a little less than it says. */
export function memoryLevel(memory: number): Level {
  const size = Math.round(memory / gibibyte)
  if (!size) return 0
  if (size >= 4) return 1
  return size >= 2 ? 2 : 3
}

export interface Verdict {
  level: 1 | 2 | 3
  text: string
}

export function verdictOf(record: CheckDeviceStatus, phone: string): Verdict {
  const { camera, mic, audio, webgl } = record
  const network = speedLevel(record.network)
  const memory = memoryLevel(record.memory)
  if ([camera, mic, audio, network, webgl].every(level => level === 1) && memory !== 3)
    return { level: 1, text: '你的设备可以正常上课使用！' }
  const faults = [
    camera === 3 && '摄像头不可用，',
    mic === 3 && '麦克不可用，',
    audio === 3 && '音响不可用，',
    network === 3 && '网速很慢，',
    network === 2 && '网速一般，',
    memory === 3 && '内存太小，',
    webgl === 3 && 'WebGL不可用，',
  ]
  const text = faults.filter(Boolean).join('')
  const heard = mic === 1 && audio === 1
  if (heard && camera === 3 && network === 1)
    return { level: 2, text: `${text}但您可以继续使用语音正常上课。` }
  if (heard && camera && network === 2) return { level: 2, text: `${text}但你仍然可以继续使用语音正常上课。` }
  const repair = '无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间，电话： '
  return { level: 3, text: text + repair + phone }
}

export interface ResultRow {
  title: string
  picture: IconName
  level: Level
  more: string[]
}

/** The lines of the result page. */
export function resultRows(record: CheckDeviceStatus): ResultRow[] {
  const { camera, audio, mic, network, uploadSpeed, webgl, memory, cpu } = record
  const speeds = [`下载网速：${network}KB/s`, `上传网速：${uploadSpeed}KB/s`]
  const rows: ResultRow[] = [
    { title: '摄像头', picture: 'picture', level: camera, more: [] },
    { title: '音频', picture: 'sound', level: audio, more: [] },
    { title: '麦克风', picture: 'microphone', level: mic, more: [] },
    { title: '网速', picture: 'wifi', level: speedLevel(network), more: speeds },
    { title: 'WebGL', picture: 'works', level: webgl, more: [] },
  ]
  if (memory) {
    const level = memoryLevel(memory) || 3
    const advice = memoryAdvice[level] ?? []
    const more = [`${(memory / gibibyte).toFixed(1)}G`].concat(advice)
    rows.push({ title: '内存', picture: 'besides', level, more })
  }
  if (cpu) {
    const level = cpuLevel(cpu)
    rows.push({ title: 'CPU', picture: 'gear', level, more: level === 1 ? [] : [cpuAdvice] })
  }
  return rows
}

/**
 * What is kept with the service, and spelled so by it. Some of it was measured in this check, the rest is the newest that
 * is known.
 */
export function deviceInfo(known: KnownDevice, checked: CheckDeviceStatus, summary: string) {
  return {
    summary,
    network: known.network,
    camera: known.camera,
    audio: known.audio,
    mic: known.mic,
    upload_speed: known.uploadSpeed,
    ua: known.ua,
    auto_check_camera: known.auto_check_camera ? 1 : 3,
    auto_check_mic: known.auto_check_mic ? 1 : 3,
    ping: known.ping,
    memory: Math.floor(checked.memory / 1024 ** 2),
    webgl: known.webgl,
    source: checked.source,
    summary_level: known.summary_level,
    time: Number(known.time),
    cpu: checked.cpu,
    cpu_model: checked.cpuModel,
    percent_cpu_usage: checked.percentCPUUsage,
  }
}

/** The same for the teacher's side, which spells some of it otherwise. */
export function deviceCheckResult(
  info: ReturnType<typeof deviceInfo>,
  { ua, ...own }: { ua: string; roomId: number | null; screenPlugIn: 1 | 3 },
) {
  const { auto_check_camera, auto_check_mic, upload_speed, summary_level } = info
  return {
    ...info,
    ...own,
    ua,
    autoCheckCamera: auto_check_camera,
    autoCheckMic: auto_check_mic,
    autoCheckCamera_bol: auto_check_camera === 1 ? 1 : 0,
    autoCheckMic_bol: auto_check_mic === 1 ? 1 : 0,
    uploadSpeed: upload_speed,
    summaryLevel: summary_level,
  }
}
