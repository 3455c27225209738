import { Watched } from '../../class-window/watched'
import type { Chat } from '../chat/chat'

const key = 'beginnerGuide'
/** The page comes to rest, or the chat slides away. */
const pause = 500

export const guideTexts = [
  '这里是这节课的目录和任务。\n做完一个，就会打上一个勾。',
  '在下面写程序，\n写好了就点“运行”看看结果。',
  '在这里能看到老师，\n有问题就告诉老师。',
  '聊天收起来了？\n点一下小鹿，它就回来啦。',
]

/** Shows a student who is new here around. */
export class BeginnerGuide extends Watched {
  /** From 1; 0: the tour is not on. */
  step = 0
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(readonly chat: Chat) {
    super()
  }

  private later(next: number): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => (this.step = next), pause)
  }

  /** Once on each computer. */
  begin(): void {
    const { hasBeginnerGuide } = JSON.parse(localStorage.getItem(key) ?? '{}')
    if (!hasBeginnerGuide) this.later(1)
  }

  next(): void {
    if (this.step === guideTexts.length) {
      localStorage.setItem(key, JSON.stringify({ hasBeginnerGuide: true, step: this.step }))
      this.step = 0
    } else if (this.step === 3) {
      this.chat.isOpen = false
      this.later(4)
    } else this.step++
  }

  end(): void {
    clearTimeout(this.timer)
    this.step = 0
  }
}
