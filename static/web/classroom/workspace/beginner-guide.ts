import { ref } from 'vue'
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

/** From 1; 0: the tour is not on. */
export const guideStep = ref(0)
let timer: ReturnType<typeof setTimeout> | undefined

function later(next: number): void {
  clearTimeout(timer)
  timer = setTimeout(() => (guideStep.value = next), pause)
}

export function startBeginnerGuide(): void {
  const { hasBeginnerGuide } = JSON.parse(localStorage.getItem(key) ?? '{}')
  if (!hasBeginnerGuide) later(1)
}

export function nextPart(chat: Chat): void {
  if (guideStep.value === guideTexts.length) {
    localStorage.setItem(key, JSON.stringify({ hasBeginnerGuide: true, step: guideStep.value }))
    guideStep.value = 0
  } else if (guideStep.value === 3) {
    chat.isOpen = false
    later(4)
  } else guideStep.value++
}

export function endBeginnerGuide(): void {
  clearTimeout(timer)
  guideStep.value = 0
}
