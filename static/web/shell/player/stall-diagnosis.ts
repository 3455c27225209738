import type { LessonFilm } from './lesson-film'

const tooFew = 1000
const tooMany = 10_000
const busy = 85
const scarce = 100 * 1024 * 1024

const closePrograms = '请尝试关掉其它暂时不使用的软件，以及上课期间暂停或结束杀毒软件的运行'

/** Tells which errors of a video come so close together that the student should hear of a reason. */
export class StallWatch {
  #since = 0

  /** @param at time of the error in milliseconds */
  isStalling(at: number): boolean {
    const distance = at - this.#since
    if (distance > tooFew && distance < tooMany) return true
    this.#since = at
    return false
  }
}

/** Why the computer may be too slow for the video, in words for the student; nothing when all looks well. */
export async function stallReason(
  { cpu, memory }: LessonFilm['deviceData'],
  chargingState: () => Promise<0 | 1 | 2>,
): Promise<string | undefined> {
  const average = cpu.usage.reduce((sum, use) => sum + use, 0) / (cpu.usage.length || 1)
  if (average > busy)
    return (await chargingState()) === 2
      ? '当前视频播放卡顿，可能的原因是电脑未插电源，导致电脑性能不足，请尝试给笔记本电脑插上外部电源再继续使用'
      : `当前视频播放卡顿，可能的原因是CPU占用过高，${closePrograms}`
  if (memory.free > 0 && memory.free < scarce)
    return `当前视频播放卡顿，可能的原因是内存不足，${closePrograms}`
}
