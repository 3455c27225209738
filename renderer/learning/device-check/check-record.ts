/*
 * Holds what a device check finds and turns it into three things: a verdict in words, the rows of
 * the result page and the body of the report to the school. A record starts from newRecord, the
 * steps of the check fill it in, and the functions here only read it. Levels for speed, memory and
 * processor are worked out from the measured numbers on each call, so rows and verdict rest on the
 * same limits. In most places 0 stands for "not measured", which is not the same as a failure.
 */
import { clientText } from '#common/browser-info'
import { cpuAdvice, memoryAdvice } from '#common/device-check/advice'
import { cpuLevel } from '#common/device-check/processor'
import { speedLevel } from '#common/device-check/speed'

/** 0: not checked, 1: normal, 2: average, 3: not usable, 5: loud enough, but not understood. */
export type Result = 0 | 1 | 2 | 3 | 5

/** What the check has found so far. */
export interface CheckDeviceStatus {
  /**
   * The verdict needs 1 here for an unrestricted class; 5 allows level 2 at best.
   */
  mic: Result
  /**
   * Only handed on in the report; the verdict goes by mic.
   */
  microphone: boolean
  microphoneCount: number
  /** The loudest moment of the last recording. */
  soundSize: number
  /** The last recording: a WAV file in Base64. */
  tapeBase64: string
  /**
   * Only handed on in the report; the verdict goes by audio.
   */
  loudspeaker: boolean
  loudspeakerCount: number
  audio: Result
  /**
   * Decides the row of the result page, while the verdict reads camera, so a step has to write
   * both.
   */
  cameraStatus: Result
  camera: boolean
  cameraCount: number
  /** A PNG in a data address. */
  imgBase64: string
  /**
   * While it is 0 the result page has no row for video. The verdict does not look at it.
   */
  videoStatus: Result
  video: boolean
  videoCount: number
  /**
   * The load that the CPU row is graded by; at 0 the row is left out.
   */
  cpu: number
  cpuModel: string
  percentCPUUsage: number
  /**
   * Rows and verdict do not read this; they grade the speed in network themselves.
   */
  networkStatus: Result
  /** Speeds in KB/s. */
  network: number
  /**
   * Shown and reported, but without influence on the verdict.
   */
  uploadSpeed: number
  /** Milliseconds to the school's web site; 0 until it has answered, null when it does not. */
  ping: number | null
  webgl: Result
  /** In bytes. */
  memory: number
  ua: string
  /**
   * 0: Python runs, 1: it fails or has not ended yet, 2: it does not start, 3: its program could not be written. Unset
   * where there is none to try.
   */
  pythonRun?: 0 | 1 | 2 | 3
}

/** What starts anew with each check; the rest stays until its step writes it. */
export const checkedAgain = {
  mic: 0,
  audio: 0,
  cameraStatus: 0,
  videoStatus: 0,
  networkStatus: 0,
  camera: false,
  video: false,
  cpu: 0,
  cpuModel: '',
  percentCPUUsage: 0,
  network: 0,
  uploadSpeed: 0,
  ping: 0,
} satisfies Partial<CheckDeviceStatus>

/**
 * Gives a fresh object each time; the values spread into it are plain ones, so records share
 * nothing. pythonRun stays unset, which keeps its row away until a step has tried Python.
 */
export function newRecord(): CheckDeviceStatus {
  return {
    ...checkedAgain,
    microphone: false,
    microphoneCount: 0,
    soundSize: 0,
    tapeBase64: '',
    loudspeaker: false,
    loudspeakerCount: 0,
    cameraCount: 0,
    imgBase64: '',
    videoCount: 0,
    webgl: 0,
    memory: 0,
    ua: clientText(),
  }
}

const gibibyte = 1024 ** 3

/**
 * Both limits are exclusive: exactly 4 GiB gives 2 and exactly 2 GiB gives 3. A memory of 0 gives
 * 0, so an unknown size is not taken for a small one.
 */
export function memoryLevel(memory: number): Result {
  if (!memory) return 0
  if (memory > 4 * gibibyte) return 1
  return memory > 2 * gibibyte ? 2 : 3
}

export interface Verdict {
  /** 1: fit for class, 2: with limits, 3: not fit. */
  level: 1 | 2 | 3
  text: string
}

/**
 * Tries the verdicts from best to worst. The faults are collected only after the best one is ruled
 * out, and the same list then opens the text of whichever verdict follows.
 */
export function verdictOf(record: CheckDeviceStatus): Verdict {
  const { camera, mic, audio, webgl } = record
  const network = speedLevel(record.network)
  const memory = memoryLevel(record.memory)
  // The child can follow the class by ear: the sound works and the network is not slow.
  const heard = audio === 1 && network < 3
  // webgl has to be exactly 1, so an unchecked one fails too, whereas memory only must not be too
  // small: unknown and 4 GiB both pass.
  if (camera && mic === 1 && audio === 1 && network === 1 && webgl === 1 && memory !== 3)
    return { level: 1, text: '你的设备可以正常上课使用！' }
  // Each part ends with a comma because an ending is always put behind it. Checks that were not
  // made add no words.
  const faults = [
    !camera && '摄像头不可用，',
    mic === 3 && '麦克不可用，',
    mic === 5 && '麦克不够清晰，请联系顾问老师确认麦克风情况，',
    audio === 3 && '音响不可用，',
    network === 3 && '网速很慢，',
    network === 2 && '网速一般，',
    memory === 3 && '内存太小，',
    webgl === 3 && 'WebGL不可用，',
  ]
  const text = faults.filter(Boolean).join('')
  if (mic === 5 && heard) return { level: 2, text: `${text}您可能无法正常上课。` }
  // Reached with a good microphone when something else is lacking: no camera and 300 KB/s name
  // both faults and still give level 2.
  if (mic === 1 && heard)
    return { level: 2, text: `${text}${camera ? '但你仍然' : '但您'}可以继续使用语音正常上课。` }
  // All the rest, also when microphone or loudspeaker have not been checked: 0 is not a pass.
  return {
    level: 3,
    text: `${text}无法正常上课。建议你自行修复设备，并联系我们重新预约本节课的上课时间。`,
  }
}

/**
 * word is empty when a row has no word for its level, as with a step that was not made.
 */
export interface ResultRow {
  title: string
  level: Result
  word: string
  more: string[]
}

const usable = { 1: '正常', 3: '不可用' }
/**
 * Looked up by pythonRun, so the place of each entry is its code: 0 is the first, 3 the last.
 * Moving an entry would change its meaning.
 */
const python = [
  { level: 1, word: '正常' },
  { level: 3, word: '不可用', advice: '设备不支持python课！请联系班主任' },
  { level: 3, word: '不可用', advice: '请关闭杀毒软件重新安装塔沃米优，再次检测' },
  { level: 2, word: '一般', advice: '检测异常，请退出塔沃米优重新检测一次' },
] as const

/** The lines of the result page. */
export function resultRows(record: CheckDeviceStatus): ResultRow[] {
  const { cameraStatus, audio, mic, videoStatus, network, uploadSpeed, webgl, pythonRun, memory, cpu } =
    record
  // Picks the word for the level and drops further lines that are undefined, so callers can pass
  // advice that may not exist.
  const row = (
    title: string,
    level: Result,
    words: Partial<Record<Result, string>>,
    ...more: (string | undefined)[]
  ): ResultRow => ({ title, level, word: words[level] ?? '', more: more.filter(line => line !== undefined) })
  // Compared with undefined because 0 is a real result, the good one, and would be lost in a check
  // for truth.
  const tried = pythonRun === undefined ? undefined : python[pythonRun]
  const size = memoryLevel(memory)
  const load = cpuLevel(cpu)
  // Camera, audio, microphone, network and WebGL have a row in any case; the others are spread in
  // only when there is a value. The memory words are keyed from 1 on to match memoryLevel, so 4
  // GiB has level 2 and reads "4.0G 偏小".
  return [
    row('摄像头', cameraStatus, usable),
    row('音频', audio, usable),
    row('麦克风', mic, { ...usable, 5: '不清晰（请联系顾问老师确认）' }),
    ...(videoStatus ? [row('视频', videoStatus, { 1: '正常', 3: '卡顿' })] : []),
    row(
      '网速',
      speedLevel(network),
      { 1: '流畅', 2: '一般', 3: '慢' },
      `下载网速：${network}KB/s`,
      `上传网速：${uploadSpeed}KB/s`,
    ),
    row('WebGL', webgl, usable),
    ...(tried
      ? [
          row(
            'python',
            tried.level,
            { [tried.level]: tried.word },
            'advice' in tried ? tried.advice : undefined,
          ),
        ]
      : []),
    ...(memory
      ? [
          row(
            '内存',
            size,
            Object.fromEntries(
              ['正常', '偏小', '太小'].map((text, index) => [
                index + 1,
                `${(memory / gibibyte).toFixed(1)}G ${text}`,
              ]),
            ),
            memoryAdvice[size],
          ),
        ]
      : []),
    ...(cpu
      ? [
          row(
            'CPU',
            load,
            { 1: '使用率正常', 2: '使用率偏高', 3: '使用率过高' },
            load === 1 ? undefined : cpuAdvice,
          ),
        ]
      : []),
  ]
}

/** The record as the school gets it. */
export function reportBody(
  record: CheckDeviceStatus,
  own: { userId: number; autoCheckMic: boolean; autoCheckCamera: boolean; time: number },
) {
  // Worked out anew from the record, so the summary agrees with the numbers sent beside it.
  const { level, text } = verdictOf(record)
  // The names differ from those of the record, and some values change on the way: memory goes from
  // bytes to whole MiB (8 GiB becomes 8192), and the image loses the start of its data address.
  // network is stricter than the verdict, as both speeds have to be above 256. pythonEnv is false
  // also where Python was not tried.
  return {
    ...own,
    microphone: record.microphone,
    microphoneCount: record.microphoneCount,
    tapeBase64: record.tapeBase64,
    soundSize: record.soundSize,
    loudspeaker: record.loudspeaker,
    loudspeakerCount: record.loudspeakerCount,
    camera: record.camera,
    cameraCount: record.cameraCount,
    imgBase64: record.imgBase64.replace(/^data:image\/png;base64,/, ''),
    video: record.video,
    videoCount: record.videoCount,
    network: record.network > 256 && record.uploadSpeed > 256,
    networkDownloadSpeed: record.network,
    networkUploadSpeed: record.uploadSpeed,
    networkPing: record.ping,
    systemUa: record.ua,
    memory: Math.floor(record.memory / 1024 ** 2),
    systemWebgl: record.webgl === 1,
    systemCpu: record.cpu,
    systemCpuModel: record.cpuModel,
    systemPercentCpuUsage: record.percentCPUUsage,
    summaryLevel: level,
    summary: text,
    pythonEnv: record.pythonRun === 0,
  }
}
